/*
 * Holds the wording of the legal documents and builds the one that is asked for. Each document is
 * a function that returns a `LegalText`, put together by small helpers that turn labelled lines
 * into a heading and a body. `writeLegalText` looks the function up by document name and calls it,
 * so operator details are read at that moment and not when the module loads. The texts cite one
 * another by title, and `legalTexts.test.ts` fixes the number of sections and key points, so a
 * change to either has to be carried through.
 */
import { operator } from '@/shared/operator'
import type { LegalDocument } from '@/shared/records/legalDocuments'

/*
 * THE OPERATOR MUST REPLACE THESE TEXTS before the app is published. They say briefly what the app does, and no lawyer
 * has read them. Keep the headings. If the meaning changes, also change the version here and in
 * `features/start/consent`, so that all users are asked again.
 */

export const TERMS_DATE = '2026年10月19日'
/**
 * Shown on the legal pages as it stands. It isn't computed from `TERMS_DATE`, so a new edition
 * means editing both constants by hand.
 */
export const TERMS_VERSION = '2026-10-19-v5'
/**
 * Shared by the contact page and `howToReachUs`, so that both promise the same time. It has no
 * full stop: the contact page shows it bare in a table row, while `howToReachUs` adds the stop to
 * end its list.
 */
export const ANSWER_TIME = '核验身份后15个工作日内'

/**
 * What a legal page needs to draw a document. It is plain text without markup, and readonly
 * throughout, so a page can't alter it by accident.
 */
export interface LegalText {
  readonly title: string
  readonly introduction: string
  readonly keyPoints: readonly string[]
  /**
   * Headings must be unique within a document, because the page uses them as React keys and the
   * test compares them. `body` holds all lines of the section, separated by newlines.
   */
  readonly sections: readonly { readonly heading: string; readonly body: string }[]
}

/**
 * Joins the lines with a newline between them and none at the end: two lines 'a' and 'b' give
 * 'a\nb'. Without any lines the body would be empty, which the test rejects because it wants more
 * than 10 characters.
 */
const section = (heading: string, ...lines: string[]) => ({ heading, body: lines.join('\n') })
/**
 * Puts a bullet before each line, so 'a' and 'b' give '• a\n• b'. Sections that mix bullets with
 * ordinary sentences, such as the rules of use in the user agreement, call `section` and write the
 * bullets themselves.
 */
const items = (heading: string, ...lines: string[]) => section(heading, ...lines.map((line) => `• ${line}`))

/**
 * The closing lines of the user agreement and the privacy policy, spread into `section` as
 * separate lines. It is a function because the operator's details are settings: a constant array
 * would keep the values from when the module was loaded.
 */
const howToReachUs = () => [
  `运营主体：${operator.name}`,
  `注册地址：${operator.address}`,
  `客服邮箱：${operator.mail}`,
  '应用内渠道：「我的 - 设置 - 联系我们」',
  `答复时限：${ANSWER_TIME}。`,
]

/**
 * The numerals are typed into the headings, so inserting or removing a section means renumbering
 * those after it and changing the count of 14 in the test. The titles cited in the first section,
 * such as 《应用权限说明》, repeat the `title` of the other documents and have to change along with them.
 */
const userAgreement = (): LegalText => ({
  title: '澜汀用户协议',
  introduction: '欢迎使用澜汀。这份协议说明你和我们各自的权利与责任。请在使用前完整阅读；如果不同意，请停止使用。',
  keyPoints: [
    '澜汀只面向年满 18 周岁的成年人。',
    '对话、图片、语音等内容由人工智能生成，可能有错误；智能体不是真人，它说的话不能当作专业意见。',
    '能量、铜币以及语音卡、畅聊卡、热度卡都是虚拟商品，没有货币价值，不能提现。',
    '你公开发布的智能体、动态和评论会被其他用户看到。',
  ],
  sections: [
    section(
      '一、协议主体与适用范围',
      `本协议由你与${operator.name}（下称“我们”）订立，适用于澜汀的全部功能。`,
      '《澜汀隐私政策》《个人信息收集清单》《第三方信息共享清单》《应用权限说明》以及各功能页面上的规则，都是本协议的组成部分。',
    ),
    section(
      '二、用户资格',
      '你在登录页勾选确认，即表示你已年满 18 周岁并能独立承担民事责任。',
      '如果我们发现账号由未成年人使用，会停止向该账号提供服务，并按法律要求处理其个人信息和未使用的付费权益。',
    ),
    section(
      '三、账号注册、安全与找回',
      '你可以用手机号、账号密码、微信或 QQ 登录。聊天、发帖、评论和创作需要先绑定手机号。',
      '请保管好密码和验证码，不要出借或买卖账号。发现账号异常时，请尽快修改密码并联系我们；通过已绑定的手机号可以找回账号。',
    ),
    section(
      '四、服务内容与人工智能生成内容',
      '澜汀提供与智能体聊天、互动故事、创作、社区、模拟微聊和小游戏等功能。',
      '智能体的回复由人工智能生成，界面上会有标注。生成内容可能不准确、不完整或不适合你，请自行判断；涉及医疗、法律、投资、心理危机等事项，请向专业人士求助。',
    ),
    section(
      '五、内容推荐',
      '广场和推荐列表会参考你的浏览、聊天和喜好来排序。你可以在「设置 - 隐私」里关闭个性化推荐，关闭后仍能看到不基于个人行为的内容。',
    ),
    section(
      '六、虚拟商品与付费服务',
      '每项收费功能都会在使用前显示价格；签到等方式可以免费获得能量，部分功能提供免费次数。',
      '铜币通过充值获得，可以兑换能量或购买商店商品。虚拟商品一经到账即可使用，除法律另有规定或我们未能提供服务外，不支持退款。',
      '如果扣费后没有得到相应服务，请通过账单核对并联系我们，我们会核实后补偿。',
    ),
    section(
      '七、用户内容与知识产权',
      '你创作的设定、故事、动态和评论，权利仍归你所有。',
      '为了展示、存储、审核和推荐这些内容，你授予我们一项免费的、非独占的使用许可；你删除内容后，许可随之终止，法律要求留存的除外。',
      '请确保你发布的内容没有侵犯他人的著作权、肖像权或名誉权。',
    ),
    section(
      '八、使用规范',
      '请不要发布或诱导生成以下内容：',
      '• 危害国家安全、煽动暴力或宣扬犯罪；',
      '• 色情低俗，或以任何方式涉及未成年人的性内容；',
      '• 侮辱、骚扰、歧视他人，或泄露他人隐私；',
      '• 诈骗、赌博、垃圾广告；',
      '• 破坏服务、绕过限制或批量抓取数据。',
      '违反规范的，我们会视情况删除内容、限制功能或停用账号。',
    ),
    section(
      '九、澜汀微聊与模拟功能',
      '澜汀微聊里的来电、短信、红包、转账和订单都是模拟，不会产生真实的通信或资金往来。',
      '智能体可能在聊天后发布动态，其中的内容同样由人工智能生成。',
    ),
    section(
      '十、服务变更、中断与终止',
      '我们会不断调整功能；维护或不可抗力可能使服务暂时中断，重要的变化会提前公告。',
      '你可以随时在设置里申请注销账号。申请后有 7 天冷静期，期间重新登录即可取消；期满后账号内的虚拟资产会被清空。',
    ),
    section(
      '十一、责任限制',
      '我们尽力让服务稳定、安全，但不保证它永不出错，也不对你依据生成内容作出的决定负责。',
      '法律规定不能免除的责任不受本条影响。',
    ),
    section('十二、协议更新', '协议更新后，我们会在应用内提示，并在你再次同意后才继续提供服务。'),
    section(
      '十三、法律适用与争议解决',
      '本协议适用中华人民共和国法律。发生争议时请先与我们协商；协商不成的，可以向我们住所地有管辖权的人民法院起诉。',
    ),
    section('十四、联系我们', ...howToReachUs()),
  ],
})

/**
 * Keep the contact section last: the first section tells readers to find the contact details in
 * the last one. Details are left to the three lists, which are cited by title, so a change in what
 * is collected, shared or permitted may need an edit both here and in the matching list.
 */
const privacyPolicy = (): LegalText => ({
  title: '澜汀隐私政策',
  introduction: '这份政策说明我们收集哪些个人信息、用来做什么、交给谁处理，以及你怎样查看、更正和删除它们。',
  keyPoints: [
    '我们只收集功能所需的信息；权限只在你使用相关功能时申请。',
    '你与智能体的对话会发送给人工智能服务方，用来生成回复。',
    '你可以在设置里关闭个性化推荐，也可以随时申请注销账号。',
    '澜汀只面向年满 18 周岁的成年人。',
  ],
  sections: [
    section('一、个人信息处理者', `处理你个人信息的是${operator.name}，联系方式见本政策最后一节。`),
    section(
      '二、我们如何收集和使用你的个人信息',
      '注册和登录需要手机号与验证码；使用微信或 QQ 登录时，我们会得到你在对应平台的身份标识。',
      '聊天和创作时，我们处理你输入的内容、人设和模型选择，以便生成并保存对话。',
      '付费时，我们处理订单和余额，用来交付商品和提供账单。逐项说明见《个人信息收集清单》。',
    ),
    section(
      '三、个性化推荐与自动化决策',
      '推荐会参考你的浏览、点击、聊天和喜好。关闭「设置 - 隐私 - 个性化推荐」后，推荐不再参考你的个人行为。',
    ),
    section(
      '四、设备权限的使用',
      '麦克风、通知、日历等权限只在你用到相应功能时申请，拒绝后其他功能不受影响。详见《应用权限说明》。',
    ),
    section(
      '五、敏感个人信息',
      '语音通话会处理你的声音，只用来识别你说的话。紧急联系人只用于安全提醒，由你自愿填写，可以在填写它的页面删除，也可以联系我们删除。',
      '请不要在聊天里写下身份证号、银行卡号等信息。',
    ),
    section(
      '六、委托处理、共享、转让与公开披露',
      '我们委托服务商存储文件、发送短信、生成内容和识别语音，并要求他们只按约定处理。对外共享的情况见《第三方信息共享清单》。',
      '我们不出售你的个人信息；除法律要求或你单独同意外，不会公开披露。',
    ),
    section(
      '七、个人信息的存储',
      '信息存储在中华人民共和国境内，保存到实现目的所需的最短时间。注销账号后，我们会删除或匿名化你的信息，法律要求留存的除外。',
    ),
    section(
      '八、我们如何保护你的个人信息',
      '我们对传输和存储加密，并限制能接触数据的人员。发生安全事件时，我们会及时通知你并向主管部门报告。',
    ),
    section(
      '九、你的权利',
      '你可以：',
      '• 在「个人信息」里查看和修改资料；',
      '• 删除聊天、动态和评论，导出聊天记录；',
      '• 在系统设置里收回权限，在「设置」里关闭个性化推荐；',
      '• 注销账号，或联系我们提出其他请求。',
    ),
    section(
      '十、未成年人保护',
      '澜汀不向未成年人提供服务。如果你是监护人并发现孩子使用了澜汀，请联系我们，我们会停止服务并删除相关信息。',
    ),
    section('十一、本政策的更新', '政策有重要变化时，我们会在应用内提示，并重新征得你的同意。'),
    section('十二、联系我们', ...howToReachUs()),
  ],
})

/**
 * Lines follow one pattern: the information, a colon, its use, a semicolon, then how it is
 * obtained. The mark “可选” has a meaning set in the introduction, namely that other features work
 * without that information, so add it only where this holds.
 */
const personalInfoList = (): LegalText => ({
  title: '个人信息收集清单',
  introduction: '下面逐项列出澜汀处理的个人信息、用途和取得方式。标注“可选”的，不提供也能使用其他功能。',
  keyPoints: ['应用自身不收集设备识别码、通讯录、短信或通话记录。'],
  sections: [
    items(
      '账号与登录',
      '手机号、验证码：注册、登录和找回账号；由你填写',
      '账号名、密码：用密码登录；由你设置',
      'QQ、微信身份标识（可选）：用第三方账号登录；经你授权由对应平台提供',
      '登录凭证、登录时间、IP 地址：保持登录并保护账号；自动产生',
    ),
    items(
      '个人资料与社区',
      '昵称、头像、性别、简介：展示你的主页；由你填写',
      '紧急联系人的称呼、电话和关系（可选）：安全提醒；由你填写',
      '关注、喜欢、拉黑、举报：提供社区功能；由你的操作产生',
      '动态、评论、图片：发布和展示；由你提交',
    ),
    items(
      '智能体创作',
      '智能体的名称、设定、简介、开场白、标签、图片、声音：创建和展示智能体；由你提交',
      '多角色卡、玩法卡规则、故事章节：提供对应玩法；由你提交',
    ),
    items(
      '对话与人工智能生成',
      '输入内容、上下文、用户设定、模型选择：生成回复；由你输入或选择',
      '生成的文字、图片和语音：展示和保存；由服务生成',
      '语音音频流（可选）：通话时实时识别；开启通话时录入',
    ),
    items(
      '交易与权益',
      '订单、支付状态：完成充值；下单时产生',
      '能量、铜币和各类卡的余额与明细：扣费、到账和对账；使用时产生',
    ),
    items(
      '推荐与搜索',
      '浏览、点击、聊天、喜欢和偏好：个性化推荐，可以在设置里关闭；使用时产生',
      '搜索词：返回结果；由你输入',
    ),
    items('闹钟与日程（可选）', '智能体建议的闹钟时间和日程：经你确认后才写入手机；由你在聊天中提出'),
    items(
      '设备与日志',
      '设备型号、系统与应用版本、网络类型：适配和排查问题；自动读取',
      'IP 地址、访问日志、崩溃报告：安全和稳定；自动产生',
      '前台使用时长：连续使用两小时后提醒你休息；只保存在你的设备上',
    ),
  ],
})

/**
 * Input for one entry of the third-party list. The fields are all strings, and naming them keeps,
 * say, `purpose` and `information` from being swapped unnoticed, as could happen with six
 * positional arguments.
 */
interface Partner {
  heading: string
  /**
   * The first line of the entry, and the one field in the body that gets no label from `partner`.
   * Its text has to explain itself: a package name with its own “包名：”, or a remark that the
   * service is called from the server.
   */
  provider: string
  developer: string
  purpose: string
  information: string
  handling: string
}

/**
 * Turns an entry into a section with six lines: the bare provider, four labelled fields and a
 * fixed pointer to the developer's privacy policy. With `purpose: '支付宝支付'`, for example, the third
 * line reads '用途：支付宝支付'.
 */
const partner = ({ heading, provider, developer, purpose, information, handling }: Partner) =>
  section(
    heading,
    provider,
    `开发者：${developer}`,
    `用途：${purpose}`,
    `涉及的信息：${information}`,
    `处理方式：${handling}`,
    '隐私政策：见该开发者官方网站',
  )

/**
 * The first three entries are SDKs inside the app and name their package; the other five are
 * services called from the server. The key point about SDKs starting on use therefore concerns the
 * first group, and a new SDK has to fit that promise too.
 */
const thirdPartyList = (): LegalText => ({
  title: '第三方信息共享清单',
  introduction: '为了提供登录、支付和内容生成等功能，澜汀会用到以下第三方的软件或服务。',
  keyPoints: ['第三方 SDK 只在你使用对应功能时启动。'],
  sections: [
    partner({
      heading: 'QQ互联sdk（Android版本）',
      provider: '包名：com.tencent.tauth',
      developer: '深圳市腾讯计算机系统有限公司',
      purpose: '使用 QQ 账号登录',
      information: 'QQ 身份标识、设备型号、系统版本、网络类型',
      handling: '由 SDK 在你选择 QQ 登录后采集并加密传输',
    }),
    partner({
      heading: '微信OpenSDK Android',
      provider: '包名：com.tencent.mm.opensdk',
      developer: '深圳市腾讯计算机系统有限公司',
      purpose: '使用微信账号登录、微信支付',
      information: '微信身份标识、订单信息、是否安装微信',
      handling: '在你选择微信登录或微信支付后，由微信应用处理',
    }),
    partner({
      heading: 'APP支付客户端SDK',
      provider: '包名：com.alipay.sdk',
      developer: '支付宝（中国）网络技术有限公司',
      purpose: '支付宝支付',
      information: '订单信息、设备型号、系统版本、网络状态',
      handling: '由 SDK 在你选择支付宝支付后采集并加密传输',
    }),
    partner({
      heading: '阿里云短信服务',
      provider: '服务端调用，应用内没有对应 SDK',
      developer: '阿里云计算有限公司',
      purpose: '发送验证码短信',
      information: '手机号、验证码',
      handling: '由我们的服务器加密传输',
    }),
    partner({
      heading: '阿里云对象存储（OSS）',
      provider: '服务端调用，应用内没有对应 SDK',
      developer: '阿里云计算有限公司',
      purpose: '存储上传和生成的图片与音频',
      information: '你上传或生成的文件',
      handling: '由我们的服务器加密传输和存储',
    }),
    partner({
      heading: '人工智能模型服务',
      provider: '服务端调用，名单可以向我们索取',
      developer: '各模型服务提供方',
      purpose: '生成文字和图片，识别内容是否合规',
      information: '输入内容、上下文、用户设定；不含账号身份',
      handling: '由我们的服务器加密传输',
    }),
    partner({
      heading: '语音识别与语音合成服务',
      provider: '服务端调用，应用内没有对应 SDK',
      developer: '各语音服务提供方',
      purpose: '通话时实时识别语音，合成智能体的声音',
      information: '语音音频流、待朗读的文字',
      handling: '由我们的服务器加密传输，识别后不保留音频',
    }),
    partner({
      heading: '天地图地图服务',
      provider: '服务端调用，应用内没有对应 SDK',
      developer: '国家基础地理信息中心',
      purpose: '微聊模拟地图玩法的地图图片',
      information: '地图图片的编号，不含个人信息',
      handling: '由我们的服务器获取后再提供给应用',
    }),
  ],
})

/**
 * The last three arguments become the labelled lines for use, time of asking and effect of
 * refusal, in that order. All four are strings, so the compiler won't notice two that are swapped;
 * the labels in the result would simply be wrong.
 */
const permission = (heading: string, use: string, asked: string, refused: string) =>
  section(heading, `用途：${use}`, `申请时机：${asked}`, `拒绝后：${refused}`)

/**
 * A heading may cover several system permissions when they serve one feature. The last entry
 * covers permissions granted at installation, so its refusal line says that no consent is needed.
 */
const appPermissions = (): LegalText => ({
  title: '应用权限说明',
  introduction: '这里说明澜汀会用到哪些系统权限、什么时候申请，以及拒绝后的影响。你可以随时在系统设置里改变选择。',
  keyPoints: ['澜汀不申请定位、通讯录、短信、通话记录或相机权限。'],
  sections: [
    permission(
      '麦克风（RECORD_AUDIO）',
      '语音输入，以及语音通话中的实时识别',
      '第一次使用语音输入或接通语音通话时',
      '不能使用语音输入和通话，文字聊天不受影响',
    ),
    permission(
      '保存图片到相册（WRITE_EXTERNAL_STORAGE，仅 Android 10 及以下）',
      '把海报和图片保存到相册',
      '在较旧的系统上第一次保存图片时',
      '不能保存到相册，查看和分享不受影响',
    ),
    permission(
      '日历（READ_CALENDAR / WRITE_CALENDAR）与设置闹钟（SET_ALARM）',
      '写入智能体建议并经你确认的日程和闹钟',
      '你点击确认添加时',
      '不会写入日程和闹钟，聊天不受影响',
    ),
    permission(
      '通知（POST_NOTIFICATIONS）',
      '提醒新消息、完成的任务和互动',
      '登录后第一次需要通知时，或在设置里开启时',
      '收不到系统通知，打开应用后仍能看到消息',
    ),
    permission(
      '无障碍服务、应用使用情况访问（PACKAGE_USAGE_STATS）、悬浮窗（SYSTEM_ALERT_WINDOW）与前台服务',
      '仅用于你主动开启的“应用锁”玩法，判断被锁的应用是否打开',
      '在应用锁里开启玩法时，由你到系统设置中授权',
      '不能使用应用锁，其他功能不受影响',
    ),
    permission(
      '安装未知应用（REQUEST_INSTALL_PACKAGES）',
      '安装在应用内下载的新版本',
      '你选择在应用内更新时',
      '不能在应用内完成更新，可以到应用商店更新',
    ),
    permission(
      '网络、音频设置、振动、开机启动等普通权限',
      '连接服务、切换扬声器、提供触感反馈，以及在重启后恢复应用锁',
      '安装时由系统授予，不会弹窗',
      '无需授权；关闭应用锁后不再开机启动',
    ),
  ],
})

/**
 * Keys are the values of `LegalDocument`, so the lookup in `writeLegalText` stops compiling if a
 * document has no writer. The functions are stored uncalled, which leaves the reading of settings
 * until a text is wanted.
 */
const writers = { userAgreement, privacyPolicy, personalInfoList, thirdPartyList, appPermissions }

/** Written each time, because the operator's address and mailbox are settings. */
export const writeLegalText = (document: LegalDocument): LegalText => writers[document]()
