export { StoryActionButton } from './StoryActionButton'
