import { readOptionalRawText, textOf } from '@/core/json'
import type { Presentation, RouteState } from '@/core/router'
import { extractAgentId } from '@/shared/records/agentIds'
import { type CardType, normalizeCardType, readInsightFeature } from '@/shared/records/kinds'
import type { LegalDocument } from '@/shared/records/legalDocuments'
import {
  type ConversationRef,
  type PostAgentRef,
  readConversationRef,
  readPostAgentRef,
  type TagEntry,
} from '@/shared/records/references'
import { readSharedMessages } from '@/shared/records/sharedMessage'
import type { VoiceMixSettings } from '@/shared/records/voiceMix'
import type {
  AgentArgs,
  CalledArgs,
  CommentArgs,
  GameArgs,
  Given,
  GroupArgs,
  MatchArgs,
  PhoneChatArgs,
  ResultArgs,
  SharedRecordArgs,
} from './givenArguments'
import {
  isObject,
  passOn,
  pickArg,
  pickArgText,
  pickOptionalArgText,
  readAgent,
  readBackground,
  readDelistedChat,
  readGroup,
  readGroupScreen,
  readInitialComment,
  readIntOr,
  readLeaderboardAgent,
  readPlainText,
  readPostAgent,
  readResult,
  readTags,
  readTopAgent,
  readVoiceCall,
} from './routeArguments'

export interface Route<Props extends object = object, Args = never> {
  /**
   * Shown while the screen is loading, so it should be the same as the page's own title. Screen readers say it when the
   * page opens.
   */
  readonly title: string
  /** What the screen receives. */
  readonly read: (state: RouteState<Args>) => Props
  readonly presentation: Presentation
  readonly needsArgs?: boolean
  readonly forgetsArgs?: boolean
  readonly redirect?: string
}

type Nothing = Record<never, never>

function withPresentation(presentation: Presentation) {
  function route(title: string): Route<Nothing, undefined>
  function route<Props extends object, Args = undefined>(
    title: string,
    read: (state: RouteState<Args>) => Props,
  ): Route<Props, Args>
  function route(title: string, read: (state: never) => object = () => ({})) {
    return { title, read, presentation }
  }
  return route
}

const page = withPresentation('standard')
const instant = withPresentation('instant')

/** A page that can't be opened without its argument. */
const pageFor = <Props extends object, Args>(title: string, read: (state: RouteState<Args>) => Props) => ({
  ...page(title, read),
  needsArgs: true as const,
})

/**
 * The same, for pages that can't be opened again after a reload, because too little of the argument is kept or because
 * the opener waits for a result.
 */
const pageOnceFor = <Props extends object, Args>(title: string, read: (state: RouteState<Args>) => Props) => ({
  ...pageFor(title, read),
  forgetsArgs: true,
})

/** A call. It must not start again after a reload. */
const callFor = <Props extends object, Args>(title: string, read: (state: RouteState<Args>) => Props) => ({
  ...pageOnceFor(title, read),
  presentation: 'call' as const,
})

const redirect = (location: string): Route<Nothing, undefined> => ({ ...page(''), redirect: location })

const legal = (title: string, document: LegalDocument) => page(title, () => ({ document }))

/**
 * All locations of the app, in the order in which they are matched: "/stories/mine" must come before
 * "/stories/:storyId".
 */
export const routes = {
  '/': { ...page('澜汀'), presentation: 'plain' },
  '/guide': { ...page('欢迎'), presentation: 'guide' },
  '/newcomerGuide': page('新手指南'),
  '/userGuide': page('功能指南', ({ query }) => ({ opensPricing: query.tab === 'pricing' })),
  '/featureWishes': page('许愿展板'),
  '/home': page('首页'),
  '/blockedUsers': page('拉黑列表'),
  '/my': page('我的'),
  '/createCard': page('创建卡片', ({ args }: Given<{ card_type?: CardType; model_id?: string }>) => ({
    cardType: normalizeCardType(pickArg(args, 'card_type')) ?? 'GROUP',
    agentId: pickOptionalArgText(args, 'model_id'),
  })),
  '/createLiveCard': page('创建直播卡', ({ args }: Given<{ model_id?: string }>) => ({
    agentId: pickOptionalArgText(args, 'model_id'),
  })),
  '/liveRoom': pageFor('直播间', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/chat': pageFor('聊天', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/agentRelationEditor': pageFor('关系图', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/modelInfo': pageFor('智能体资料', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/modelActivityLeaderboard': pageFor(
    '活跃贡献榜',
    (state: Given<string | { model_id: string; model_name?: string; avatar_url?: string }>) => ({
      agent: readLeaderboardAgent(state),
    }),
  ),
  '/creatorCenter': page('创作者中心'),
  '/creatorRewards': page('创作者收益', ({ args }: Given<boolean>) => ({
    ownsAgent: typeof args === 'boolean' ? args : undefined,
  })),
  '/stories': page('故事模式'),
  '/stories/mine': page('我的故事', ({ query }) => ({ initialTab: query.tab ?? 'ALL' })),
  '/stories/history': page('最近游玩'),
  '/stories/editor': page('创建故事', () => ({ storyId: undefined as string | undefined })),
  '/stories/editor/:storyId': page('编辑故事', ({ params }) => ({ storyId: params.storyId })),
  '/stories/chat/:conversationId': page('故事', ({ params }) => ({ conversationId: params.conversationId ?? '' })),
  '/stories/:storyId': page('故事详情', ({ params }) => ({ storyId: params.storyId ?? '' })),
  '/creatorVideo': page('创作动态图片', ({ args }: Given<string>) => ({ pictureUrl: readPlainText(args) })),
  '/createAgent': page('创建智能体', ({ args }: Given<string>) => ({ draftId: readOptionalRawText(args) })),
  '/editAgent': pageFor('编辑智能体', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/globalSetting': page('我的人设'),
  '/modelPersonSetting': pageFor('好友设定', ({ args }: Given<string>) => ({ agentId: textOf(args).trim() })),
  '/loginPage': page('登录'),
  '/userAgreement': legal('澜汀用户协议', 'userAgreement'),
  '/privacyPolicy': legal('澜汀隐私政策', 'privacyPolicy'),
  '/legal/personalInfoList': legal('个人信息收集清单', 'personalInfoList'),
  '/legal/thirdPartyList': legal('第三方信息共享清单', 'thirdPartyList'),
  '/legal/appPermissions': legal('应用权限说明', 'appPermissions'),
  '/contactUs': page('联系我们'),
  '/rank': page('排行榜'),
  '/titleCenter': page('称号管理'),
  '/avatarFrameCenter': page('头像框'),
  '/chatBubbleCenter': page('聊天气泡'),
  '/equipmentCenter': page('装扮中心', ({ args }: Given<{ initialIndex: number }>) => ({
    initialIndex: readIntOr(pickArg(args, 'initialIndex'), 0),
  })),
  '/createImage': page('AI 创建形象', ({ args }: Given<number | { type?: number; seed_prompt?: string }>) => ({
    imageType: readIntOr(isObject(args) ? pickArg(args, 'type') : args, 0),
    seedPrompt: pickOptionalArgText(args, 'seed_prompt'),
  })),
  '/imageTasks': page('生成记录', ({ args }: Given<number>) => ({ imageType: readIntOr(args, 0) })),
  '/followPage': page('关注'),
  '/suPage': pageFor('素材库', ({ args }: Given<number>) => ({ mode: readIntOr(args, 0) })),
  '/fanPage': page('粉丝'),
  '/agentReview': pageFor('审核结果', ({ args }: Given<{ agentId: string; type?: number }>) => ({
    agentId: isObject(args) ? pickArgText(args, 'agentId', 'model_id') : textOf(args),
    reviewType: readIntOr(pickArg(args, 'type'), 1),
  })),
  '/draftPage': page('草稿箱'),
  '/recharge': page('充值中心'),
  '/store': page('商店'),
  '/setting': page('设置'),
  '/setting/emergencyContact': page('紧急联系人'),
  '/setting/modelDisclosure': page('算法与模型公示'),
  '/chatExport': page('聊天记录导出', ({ args }: Given<ConversationRef>) => ({
    conversation: readConversationRef(args),
  })),
  '/delistedChat': page('聊天记录', (state: Given<ConversationRef>) => ({ conversation: readDelistedChat(state) })),
  '/editUser': page('编辑资料'),
  '/systemMessage': page('系统消息'),
  '/agentComment': page(
    '评论',
    (state: Given<string | CommentArgs<{ model_id: string; target_type?: string; profile_type?: string }>>) => ({
      targetId: readAgent(state),
      targetType: pickOptionalArgText(state.args, 'target_type') ?? 'model',
      profileType: textOf(pickArg(state.args, 'profile_type', 'profileType') ?? state.query.profile_type ?? 'casual')
        .trim()
        .toLowerCase(),
      sharedMessages: readSharedMessages(pickArg(state.args, 'shared_messages', 'sharedMessages')),
      shareBackgroundUrl: pickArgText(state.args, 'share_background_url'),
      initialCommentId: readInitialComment(state.args),
    }),
  ),
  '/generationArchive': page('生成档案'),
  '/phoneInspection': pageFor('查手机', ({ args }: Given<ResultArgs>) => readResult(args)),
  '/characterInsight': pageFor('角色洞察', ({ args }: Given<ResultArgs & { feature_type: string }>) => ({
    ...readResult(args),
    feature: readInsightFeature(pickArg(args, 'feature_type')),
  })),
  '/storyComment': pageFor('故事评论', ({ args }: Given<CommentArgs<{ story_id: string }>>) => ({
    targetId: pickArgText(args, 'story_id', 'storyId').trim(),
    targetType: 'story',
    profileType: 'casual',
    sharedMessages: readSharedMessages(pickArg(args, 'shared_messages', 'sharedMessages')),
    shareBackgroundUrl: pickArgText(args, 'share_background_url', 'background_url'),
    initialCommentId: readInitialComment(args),
  })),
  '/communityComment': pageFor(
    '帖子详情',
    ({ args }: Given<string | { post_id: string; initial_comment_id?: string }>) => ({
      postId: isObject(args) ? pickArgText(args, 'post_id', 'postId') : textOf(args),
      initialCommentId: readInitialComment(args),
    }),
  ),
  '/searchPage': page('搜索'),
  '/authorPage': pageFor('作者主页', ({ args }: Given<string>) => ({ authorId: textOf(args) })),
  '/voicePage': pageOnceFor('语音设置', ({ args }: Given<VoiceMixSettings>) => ({ selection: args })),
  '/tagPage': pageOnceFor('选择标签', ({ args }: Given<readonly TagEntry[]>) => ({ tags: readTags(args) })),
  '/backgroundMusicPage': pageFor('选择背景音乐', ({ args }: Given<string>) => ({
    musicId: readOptionalRawText(args),
  })),
  '/energyPage': page('能量中心', ({ query }) => ({ isForExchange: query.tab === 'exchange' })),
  '/postPage': page('帖子'),
  '/likeListPage': page('点赞消息'),
  '/freeEnergy': page('🎬 推广视频上传'),
  '/history': page('历史记录'),
  '/myLike': page('我的喜欢'),
  '/createPost': page('发布', ({ args }: Given<PostAgentRef>) => ({ agent: readPostAgentRef(args) })),
  '/agentPosts': pageFor('相关帖子', (state: Given<string | PostAgentRef>) => ({ agent: readPostAgent(state) })),
  '/commentNoticePage': page('评论通知'),
  '/followNoticePage': page('关注消息'),
  '/simPhone': page('手机桌面'),
  '/simPhoneSettings': page('设置'),
  '/simPhoneThemes': page('微聊主题'),
  '/simPhoneDialer': page('电话'),
  '/simPhoneSms': page('短信'),
  '/agentBond': pageFor('羁绊', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/agentAuthoringGuide': page('进阶玩法教程'),
  '/simDoudizhuLobby': page('斗地主'),
  '/simDoudizhuTable': page('斗地主'),
  '/simGomokuCenter': page('游戏中心'),
  '/simGomokuLobby': page('游戏中心'),
  '/simTurtleSoup': page('海龟汤'),
  '/simTurtleSoupGame': pageFor('海龟汤', ({ args }: Given<GameArgs & { playIntro?: boolean }>) => ({
    sessionId: pickArgText(args, 'sessionId'),
    playIntro: pickArg(args, 'playIntro') === true,
  })),
  '/simUndercover': page('谁是卧底 · zod'),
  '/simUndercoverGame': pageFor('谁是卧底', ({ args }: Given<GameArgs>) => ({
    sessionId: pickArgText(args, 'sessionId'),
  })),
  '/simDavinci': page('达芬奇密码'),
  '/simDavinciMatch': pageFor('达芬奇密码', ({ args }: Given<MatchArgs & { playOpening?: boolean }>) => ({
    matchId: pickArgText(args, 'matchId'),
    playOpening: pickArg(args, 'playOpening') === true,
  })),
  '/simLudo': redirect('/simGomokuCenter'),
  '/simLudoMatch': redirect('/simGomokuCenter'),
  '/simDate': page('约会'),
  '/simDateSession': pageFor('约会', ({ args }: Given<GameArgs>) => ({
    sessionId: pickArgText(args, 'sessionId'),
  })),
  '/simTimeMail': instant('时光邮局'),
  '/simTimeMailCompose': instant('写一封信', ({ args }: Given<{ home?: object }>) => ({
    home: passOn(args, 'home'),
  })),
  '/simTimeMailLetter/:letterId': instant('信件', ({ args, params }: Given<{ letter?: object }>) => ({
    letterId: params.letterId ?? '',
    letter: passOn(args, 'letter'),
  })),
  '/simMicroStore': page('微店', ({ args }: Given<{ request?: object }>) => ({ request: passOn(args, 'request') })),
  '/simMicroWallet': page('微聊钱包'),
  '/assetLedger': page('我的账单', ({ query }) => ({
    asset: query.asset === 'COPPER' ? ('COPPER' as const) : ('ENERGY' as const),
  })),
  '/simGomokuMatch': pageFor('五子棋', ({ args, query }: Given<MatchArgs>) => ({
    // after a second game on the same page, the new id is in the address
    matchId: query.matchId ?? pickArgText(args, 'matchId'),
  })),
  '/simMicroShop': pageFor('店铺', ({ args }: Given<{ sellerId: string; sellerName?: string }>) => ({
    sellerId: pickArgText(args, 'sellerId'),
    sellerName: pickArgText(args, 'sellerName'),
  })),
  '/simMicroSearch': page('搜索商品', ({ args }: Given<{ keyword?: string }>) => ({
    keyword: pickArgText(args, 'keyword'),
  })),
  '/simMicroProduct': pageFor('商品详情', ({ args }: Given<{ productId: string; product?: object }>) => ({
    productId: pickArgText(args, 'productId'),
    product: passOn(args, 'product'),
  })),
  '/simGomokuReplay': pageFor('复盘', ({ args }: Given<MatchArgs>) => ({
    matchId: pickArgText(args, 'matchId'),
  })),
  '/simPhoneOutgoingCall': callFor(
    '拨号',
    ({ args }: Given<{ phone_number: string; display_name?: string; avatar_url?: string }>) => ({
      phoneNumber: pickArgText(args, 'phone_number'),
      displayName: pickOptionalArgText(args, 'display_name'),
      avatarUrl: pickOptionalArgText(args, 'avatar_url'),
    }),
  ),
  '/simPhoneSmsThread': page(
    '短信',
    ({
      args,
    }: Given<{ conversation_id: string; display_name?: string; phone_number?: string; avatar_url?: string }>) => ({
      conversationId: pickArgText(args, 'conversation_id'),
      displayName: pickArgText(args, 'display_name'),
      phoneNumber: pickArgText(args, 'phone_number'),
      avatarUrl: pickOptionalArgText(args, 'avatar_url'),
    }),
  ),
  '/dezIV': instant('微聊'),
  '/dezIVContacts': instant('通讯录'),
  '/dezIVDynamic': instant('动态'),
  '/dezIVDynamicDetail': page('动态详情', ({ args, query }: Given<string | { dynamic_id: string }>) => ({
    dynamicId: isObject(args)
      ? pickArgText(args, 'dynamic_id', 'dynamicId', 'id')
      : textOf(args) || (query.dynamic_id ?? ''),
  })),
  '/dezIVChat': page('微聊', (state: Given<string | PhoneChatArgs>) => ({
    agentId: readAgent(state),
    lockPackage: pickArgText(state.args, 'lock_package'),
    lockAppName: pickArgText(state.args, 'lock_app_name'),
    sharedText: pickOptionalArgText(pickArg(state.args, 'shared'), 'text'),
    sharedImage: pickOptionalArgText(pickArg(state.args, 'shared'), 'image'),
  })),
  '/dezIVCheckIn': page('查岗', (state: Given<AgentArgs>) => ({ agentId: readTopAgent(state) })),
  '/dezIVSpark': page('聊天火花', (state: Given<string | { model_id: string }>) => ({ agentId: readAgent(state) })),
  '/dezIVRomance': page('情侣关系', (state: Given<{ model_id: string }>) => ({ agentId: readTopAgent(state) })),
  '/dezIVTransfer': pageOnceFor('转账', (state: Given<CalledArgs>) => ({
    agentId: readAgent(state),
    agentName: pickOptionalArgText(state.args, 'agent_name') ?? '智能体',
    avatarUrl: pickOptionalArgText(state.args, 'avatar_url'),
  })),
  '/sharedChatRecord': pageOnceFor('聊天记录', ({ args }: Given<SharedRecordArgs>) => ({
    agentId: pickArgText(args, 'agent_id', 'model_id'),
    messages: readSharedMessages(pickArg(args, 'messages', 'shared_messages')),
    targetType: pickOptionalArgText(args, 'target_type') ?? 'model',
    profileType: pickOptionalArgText(args, 'profile_type') ?? 'casual',
    agentName: pickArgText(args, 'agent_name'),
    agentAvatarUrl: pickArgText(args, 'agent_avatar_url'),
    backgroundUrl: pickArgText(args, 'background_url'),
  })),
  '/simCreateQQ': page('创建智能体'),
  '/simManageAgent': page('智能体管理'),
  '/dezIVTransferDetail': pageFor('转账详情', ({ args }: Given<{ transfer_id: string }>) => ({
    transferId: pickArgText(args, 'transfer_id', 'transferId'),
  })),
  '/dezIVFriendSetting': page('聊天设置', (state: Given<{ model_id: string }>) => ({ agentId: readAgent(state) })),
  '/dezIVChatArchive': pageFor('聊天存档', ({ args }: Given<{ model_id: string; model_name?: string }>) => ({
    agentId: pickArgText(args, 'model_id'),
    agentName: pickArgText(args, 'model_name'),
  })),
  '/dezIVPet': page('共同养宠', (state: Given<AgentArgs>) => ({ agentId: readTopAgent(state) })),
  '/dezIVChatBackground': pageFor(
    '聊天背景',
    ({ args }: Given<{ model_id: string; model_name?: string; chat_background_url?: string }>) => ({
      agentId: pickArgText(args, 'model_id'),
      agentName: pickOptionalArgText(args, 'model_name') ?? '智能体',
      backgroundUrl: readBackground(args),
    }),
  ),
  '/dezIVCustomStickerUpload': page('添加自定义表情'),
  '/dezIVAiCall': callFor('语音通话', ({ args }: Given<CalledArgs>) => ({
    ...readVoiceCall(args),
    fromPhone: false,
  })),
  '/simPhoneAiCall': callFor(
    '语音通话',
    ({
      args,
    }: Given<{
      model_id: string
      agent_name?: string
      avatar_url?: string
      phone_number?: string
      prewarm?: object
    }>) => ({
      ...readVoiceCall(args),
      fromPhone: true,
      phoneNumber: pickOptionalArgText(args, 'phone_number'),
      prewarm: passOn(args, 'prewarm'),
    }),
  ),
  '/forgotPassword': page('忘记密码', ({ args }: Given<string>) => ({ phone: readPlainText(args) })),
  '/userPosts': page('我的帖子', ({ args }: Given<{ authorId?: string; title?: string }>) => ({
    authorId: pickOptionalArgText(args, 'authorId'),
    title: pickOptionalArgText(args, 'title'),
  })),
  '/setPasswordBySms': page('设置登录密码'),
  '/changePhone': page('换绑手机号'),
  '/changePassword': page('修改密码'),
  '/dezIVFriendInfo': pageFor('智能体资料', ({ args }: Given<string | { model_id: string; from_chat: true }>) => ({
    agentId: extractAgentId(args),
    isFromChat: pickArg(args, 'from_chat') === true,
  })),
  '/dezIVVerifyMessages': page('验证消息'),
  '/dezIVEdit': pageFor('编辑智能体', ({ args }: Given<string>) => ({ agentId: textOf(args) })),
  '/dezIVFriendAdd': pageFor('添加好友', ({ args }: Given<AgentArgs>) => ({
    agentId: pickArgText(args, 'model_id', 'modelId', 'id'),
    agentName: pickArgText(args, 'model_name', 'name'),
    avatarUrl: pickOptionalArgText(args, 'avatar_url', 'avatarUrl'),
  })),
  '/dezIVFriendSpace': pageFor('好友空间', ({ args }: Given<string>) => ({ agentId: extractAgentId(args) })),
  '/dezIVAgentDiscover': page('发现好友'),
  '/dezIVGroup': pageFor('群聊', ({ args }: Given<GroupArgs>) => readGroup(args)),
  '/dezIVGroupSettings': pageFor('群聊设置', ({ args }: Given<GroupArgs>) => readGroupScreen(args, false)),
  '/dezIVGroupMembers': pageFor('群成员', ({ args }: Given<GroupArgs>) => readGroupScreen(args, true)),
  '/dezIVGroupChatBackground': pageFor('群聊背景', ({ args }: Given<GroupArgs>) => ({
    groupId: readGroup(args).groupId ?? '',
    groupName: readGroup(args).groupName,
    backgroundUrl: readBackground(args),
  })),
  '/dezIVDynamicPublish': page('发布动态'),
  '/dezIVCreateGroup': page('创建群聊'),
} satisfies Record<string, Route>

declare module '@/core/router/screens' {
  interface Register {
    routes: typeof routes
  }
}
