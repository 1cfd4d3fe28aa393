export { type AgentChoice, chooseAgentForPersona } from './chooseAgentForPersona'
export { openPersonaPicker } from './PersonaPickerSheet'
export { openSavePersonaSheet } from './SavePersonaSheet'
export { readSavePersona, type SavePersona, savePersonaToJson } from './savePersona'
