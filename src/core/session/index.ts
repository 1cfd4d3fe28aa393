export { createSession, type Session, session, sessionClient } from './session'
