import { shareAmongPages } from '@/core/router'
import { askLiveIdentity } from '../sheets/LiveIdentityChooser'
import { createLiveRoom } from './liveRoom'

/**
 * If a room is opened again from its agent's page, both pages share one visit. The service has one visit for each user,
 * so leaving the upper page would end the anonymity in the lower one.
 */
export const openRoom = shareAmongPages((page, roomId) => createLiveRoom(page, roomId, askLiveIdentity))
