/*
 * Turns the poster into a picture file at layout size, named like share_10003_5000 for agent 10003
 * at time 5000.
 */
import type { AgentCard } from '@/shared/agents'
import { makePictureFile } from '@/shared/posters/posterFile'
import { POSTER, paintAgentPoster } from './paintAgentPoster'

export const makePosterFile = (card: AgentCard, picture: HTMLImageElement | undefined, now = Date.now()) =>
  makePictureFile(paintAgentPoster, POSTER, { card, picture }, `share_${card.agentId}_${now}`)
