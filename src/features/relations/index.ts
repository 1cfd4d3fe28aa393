export { RelationGraphCard } from './RelationGraphCard'
