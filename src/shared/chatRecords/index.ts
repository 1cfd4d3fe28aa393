export { htmlToExportText } from './htmlToExportText'
export { toPlainTexts } from './plainTexts'
export { exportFileName, exportSpeakerLabel, formatExportTime, isAiRole } from './speakers'
