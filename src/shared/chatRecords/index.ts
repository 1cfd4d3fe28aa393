export { htmlToExportText } from './htmlToExportText'
export { toPlainTexts } from './plainTexts'
export { exportSpeakerLabel, formatExportTime, isAiRole } from './speakers'
