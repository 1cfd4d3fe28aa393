/*
 * Reads and saves the reply style and the reply model at the service, and turns answers into
 * checked records. Only the answer to saving a style is passed on as it is.
 */
import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { type ModelSettings, type ReplyStyle, readModelSettings, readReplyStyle } from './replyRecords'

const STYLE = '/deziv/user-setting/reply-style'
const MODEL = '/sim-phone/settings/model'

export const fetchReplyStyle = async (): Promise<ReplyStyle> =>
  readReplyStyle(await raisingCall('微聊回复样式获取失败', apiGet(STYLE)))

/** `fields` only contains what has changed. The answer can contain the whole style or nothing useful. */
export const saveReplyStyle = (fields: Partial<ReplyStyle>): Promise<unknown> =>
  raisingCall('微聊回复样式保存失败', apiPost(STYLE, { body: fields }))

/**
 * Asks for an object, because `readModelSettings` needs one, while `readReplyStyle` accepts
 * anything.
 */
export const fetchModelSettings = async (): Promise<ModelSettings> =>
  readModelSettings(await askObject('聊天模型设置加载失败', apiGet(MODEL), '模型设置加载失败'))

export const saveReplyModel = async (model: string): Promise<ModelSettings> =>
  readModelSettings(
    await askObject('聊天模型保存失败', apiPost(MODEL, { body: { model } }), '模型切换失败，请稍后重试'),
  )
