export { type AgentCategory, fetchCategories, readCategory } from './api'
