export { contacts } from './contacts/contacts'
export { followRequest } from './requests/followRequest'
export { describeRefusal } from './requests/friendRequest'
