import { shareAmongPages } from '@/core/router'
import { askLiveIdentity } from '../sheets/LiveIdentityChooser'
import { createLiveRoom } from './liveRoom'

/**
 * A room that is opened once more from its agent's page is the same visit: the service knows one for each user, and who
 * left the upper page would be known to everybody in the lower one.
 */
export const openRoom = shareAmongPages((page, roomId) => createLiveRoom(page, roomId, askLiveIdentity))
