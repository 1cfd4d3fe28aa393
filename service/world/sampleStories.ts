/*
 * The sample stories: each combines a title and a teaser with a scene, the person who wrote it and
 * the agents who act in it. The links are plain strings, ids for people and names for agents, so
 * they hold only as long as the other sample tables use the same ones. A sketch has neither an id
 * nor a time.
 */
import type { SceneName } from './pictures/scenes'

/**
 * Everything but `scene` is unchecked text: the compiler notices a scene that doesn't exist, but
 * not a wrong author or role.
 */
export interface StorySketch {
  /**
   * The titles are all different, which keeps the stories apart, as nothing else in a sketch
   * identifies them.
   */
  title: string
  /**
   * Speaks to the reader as “你” in many stories, and its numbers can depend on `roles`. The villa
   * with six people has five roles, which leaves the sixth place to the reader, and the four
   * flatmates of the power cut are its four roles. Some teasers also mention an agent by name,
   * such as 青灯, so a change of roles or names may need a new text.
   */
  introduction: string
  /**
   * Several stories may share a scene; 'city', for example, serves four of them.
   */
  scene: SceneName
  /**
   * Id of a person in `PEOPLE`. The authors are 20001 to 20012, each with at least one story.
   */
  author: string
  /** Names of the agents that play in it. */
  roles: string[]
}

/**
 * Between two and five roles per story. An agent may play in several: 陈皮 appears in three of them.
 */
export const STORIES: StorySketch[] = [
  {
    title: '灯塔不发光的那一夜',
    introduction: '守塔人失踪了，灯却在凌晨四点自己亮起。你是最后一个收到他来信的人。',
    scene: 'sea',
    author: '20001',
    roles: ['白鹭洲', '韩渡', '许栀'],
  },
  {
    title: '长街第七号当铺',
    introduction: '这家当铺不收金银，只收记忆。今晚，有人来赎回你的名字。',
    scene: 'lanterns',
    author: '20004',
    roles: ['柳七娘', '谢无恙', '青灯', '莫问'],
  },
  {
    title: '雨停之前，找到凶手',
    introduction: '一场暴雨封住了山路，别墅里六个人，只有五把伞。',
    scene: 'rain',
    author: '20005',
    roles: ['林惊蛰', '沈砚', '苏酌', '季明川', '温故'],
  },
  {
    title: '给三年后的同桌',
    introduction: '毕业那天埋下的时间胶囊，里面多出了一张不属于任何人的字条。',
    scene: 'blossom',
    author: '20007',
    roles: ['周以宁', '陆时雨'],
  },
  {
    title: '远航者第四十二年',
    introduction: '全船只有你醒了。领航智能说，它有一个好消息、一个坏消息和一个冷笑话。',
    scene: 'space',
    author: '20012',
    roles: ['渡鸦七号', '阿洛', '星落'],
  },
  {
    title: '雪落诏狱',
    introduction: '三日之内查清旧案，否则城门上会挂出你的名字。而唯一肯帮你的人，正是当年的主审。',
    scene: 'snow',
    author: '20004',
    roles: ['裴照', '雁回', '楚观澜', '阿蘅'],
  },
  {
    title: '山神今日不营业',
    introduction: '香火断了一百年的山神决定下山打工，你是他的第一位面试官。',
    scene: 'hills',
    author: '20003',
    roles: ['云岫', '鹿鸣'],
  },
  {
    title: '一万米以下的歌声',
    introduction: '潜航器录下一段旋律，破译结果是一句话：请不要让它上浮。',
    scene: 'deep',
    author: '20009',
    roles: ['韩渡', '宋晚舟', '渡鸦七号'],
  },
  {
    title: '便利店夜班守则',
    introduction: '第一条：凌晨三点来买牛奶的客人，找零时不要看他的影子。',
    scene: 'city',
    author: '20011',
    roles: ['小满', '青灯', '陈皮'],
  },
  {
    title: '盐湖尽头的公路旅馆',
    introduction: '地图上没有这家旅馆，登记簿上却已经写好了你们两个人的名字。',
    scene: 'dunes',
    author: '20002',
    roles: ['程野', '宋晚舟', '莫问'],
  },
  {
    title: '萤火虫议会',
    introduction: '森林要在天亮前选出新的守林人。候选人有三位：一只鹿、一盏灯，和误闯进来的你。',
    scene: 'forest',
    author: '20003',
    roles: ['鹿鸣', '云岫', '星落'],
  },
  {
    title: '旧书店的借阅名单',
    introduction: '每一本没有归还的书，都对应一个没有回家的人。名单最后一行，是空白的。',
    scene: 'study',
    author: '20005',
    roles: ['沈砚', '温故', '林惊蛰'],
  },
  {
    title: '江湖小报主编',
    introduction: '你接手了一家濒临倒闭的小报馆。头条是编的，仇家是真的。',
    scene: 'lanterns',
    author: '20010',
    roles: ['谢无恙', '柳七娘', '雁回'],
  },
  {
    title: '零点之后的频率',
    introduction: '一档没有赞助商的电台节目，忽然收到了来自明天的听众来电。',
    scene: 'city',
    author: '20011',
    roles: ['许栀', '明夷'],
  },
  {
    title: '第十三局残棋',
    introduction: '国手留下一盘没有下完的棋，每走一步，宫里就少一个人。',
    scene: 'hills',
    author: '20007',
    roles: ['楚观澜', '裴照', '阿蘅'],
  },
  {
    title: '修补星星的学徒',
    introduction: '掉进你家阳台的那颗星星不肯回去。它说，天上太冷清了。',
    scene: 'space',
    author: '20008',
    roles: ['星落', '小满'],
  },
  {
    title: '三号公寓停电事件',
    introduction: '停电四小时，冰箱里的蛋糕少了一半。四位室友，每个人都有不在场证明。',
    scene: 'city',
    author: '20006',
    roles: ['纪昭', '季明川', '苏酌', '陈皮'],
  },
  {
    title: '把伞还给昨天',
    introduction: '有人从很远的以后回来，只为了递给你一把伞。可是今天，没有下雨。',
    scene: 'rain',
    author: '20001',
    roles: ['明夷', '顾南枝'],
  },
  {
    title: '边关家书',
    introduction: '七年里她只写天气。直到有一封信的开头写着：今日无雪，甚好。',
    scene: 'snow',
    author: '20007',
    roles: ['雁回', '谢无恙'],
  },
  {
    title: '花店不卖玫瑰',
    introduction: '巷子深处的花店，每天只接待一位客人。今天轮到你，替一个说不出口的人送花。',
    scene: 'blossom',
    author: '20008',
    roles: ['顾南枝', '叶知秋', '江烬'],
  },
  {
    title: '沙海遗城',
    introduction: '考古队挖出了一扇门。门后面有灯光，还有人在炒菜。',
    scene: 'dunes',
    author: '20009',
    roles: ['宋晚舟', '程野', '莫问', '阿洛'],
  },
  {
    title: '说书人的空座位',
    introduction: '青灯每夜讲一个故事，台下总留着一张空椅子。今晚，椅子上多了一件湿透的外套。',
    scene: 'lanterns',
    author: '20005',
    roles: ['青灯', '阿蘅'],
  },
  {
    title: '总决赛前夜',
    introduction: '队长失联，战术本被换，备用选手是你。离比赛开始还有九个小时。',
    scene: 'city',
    author: '20012',
    roles: ['纪昭', '江烬', '小满'],
  },
  {
    title: '猫先生的账本',
    introduction: '橘猫说它上辈子是账房先生，还说你祖上欠它三千两，外加一条鱼。',
    scene: 'study',
    author: '20006',
    roles: ['陈皮', '叶知秋'],
  },
  {
    title: '雾岛最后一班船',
    introduction: '渡船只载得下五个人。岛上有六张船票，和一具没有人认识的行李箱。',
    scene: 'sea',
    author: '20009',
    roles: ['白鹭洲', '林惊蛰', '程野', '许栀', '温故'],
  },
  {
    title: '水母邮局',
    introduction: '寄往海底的信，邮费是一个没有对别人说过的秘密。',
    scene: 'deep',
    author: '20003',
    roles: ['韩渡', '鹿鸣'],
  },
]
