/** For players who are alone with the narrator, as in most games. */
export const ALONE = [
  '你往前走了一段，脚步声在身后慢了半拍才跟上来。',
  '角落里有样东西闪了一下，你弯腰把它捡了起来。',
  '四周安静得能听见自己的心跳。',
  '刚才还关着的门，现在开了一条缝。',
  '有人在这里留过记号，箭头指着你来的方向。',
  '灯光闪了三下，停住，又闪了三下。',
  '一张旧报纸被风翻到背面，上面圈着今天的日期。',
  '你听见有人在数数，数到一半，停了。',
  '口袋忽然沉了一点，里面多了一样你没有放进去的东西。',
  '前面的路分成两条，其中一条是刚刚才有的。',
  '玻璃上映出你的影子，它比你慢了一步。',
  '远处传来一声铃响，像是在催你快一点。',
]

/** What characters say after the end of the plot. */
export const AFTERWARDS = [
  '事情总算过去了。你呢，接下来去哪儿？',
  '别急着走，再陪我一会儿。',
  '刚才那一刻，我大概会记很久。',
  '要是重来一次，你还会这样选吗？',
  '谢谢你。这句话，我早就该说了。',
  '我到现在还没有回过神来。',
]

/** What happens when the player uses a card, and what a character says about it. */
export const TWISTS: Record<string, { title: string; told: string; says: string }> = {
  visitor: {
    title: '意外来客',
    told: '脚步声由远及近。一个谁也没有等的人走了过来，看见你们，愣了一下。',
    says: '先别出声，让他自己说，他是来找谁的。',
  },
  secret: {
    title: '秘密曝光',
    told: '一张纸从谁的口袋里滑了出来，上面写着一件谁也没有提过的事。',
    says: '……你看见了？那我也不用再瞒你了。',
  },
  crisis: {
    title: '突发危机',
    told: '忽然一声巨响，脚下跟着晃了晃。所有人都站了起来。',
    says: '跟紧我，别回头看！',
  },
  weather: {
    title: '天色骤变',
    told: '风向变了。不过片刻，四周就暗了下来，像换了一个季节。',
    says: '这天变得不对劲。我们得快一点。',
  },
  misunderstanding: {
    title: '一场误会',
    told: '有句话被听成了另一个意思。空气里有什么东西，悄悄绷紧了。',
    says: '你刚才是那个意思吗？……我想听你亲口说。',
  },
  clue: {
    title: '神秘线索',
    told: '地上有什么东西亮了一下。捡起来一看，上面刻着今天的日期。',
    says: '这不可能是巧合。收好它，先别给别人看。',
  },
  timeskip: {
    title: '时光跳跃',
    told: '时间往前跳了一截。再回过神来，影子已经换了方向。',
    says: '你发了好久的呆。刚才那一会儿，你去哪儿了？',
  },
  confession: {
    title: '心里话',
    told: '沉默了很久以后，有人深吸了一口气。',
    says: '有句话我一直没有说。遇见你，是我这段日子里最好的事。',
  },
}

/** Follows words of the player that the plot has no answer to. */
export const HEARD = ['你的话说完，四周静了一小会儿。', '这句话落了下来，谁也没有打断。', '你说完，时间像是慢了半拍。']
/** Introduces another version of a scene. */
export const AGAIN = ['过了一小会儿。', '时间像是慢了一点。', '四周忽然静了下来。']

const MOVES = [
  { label: '继续往前', text: '（继续往前）' },
  { label: '仔细找找', text: '（停下来，把四周仔细找了一遍）' },
  { label: '先等一等', text: '（没有动，先等一等看）' },
]
const GREETINGS = [
  { label: '打个招呼', text: '（走近一步）你好。' },
  { label: '先看看四周', text: '（没有出声，先看了看四周）' },
]
const QUESTIONS = [
  { label: '追问', text: '你刚才那句话是什么意思？' },
  { label: '靠近一点', text: '（往前走了一步，压低声音）我们换个地方说。' },
  { label: '沉默', text: '（没有回答，等对方先开口）' },
]
/** Suggestions after the end of the plot. They must also fit if no character has just spoken. */
const LAST_WORDS = [
  { label: '说声谢谢', text: '谢谢，能走到这里真好。' },
  { label: '回头看看', text: '（回头看了一眼来时的路）' },
  { label: '先不说话', text: '（没有说话，静静地待了一会儿）' },
  { label: '约好再见', text: '以后，我们还会再见面吧？' },
  { label: '留个纪念', text: '（从这里带走了一样小东西，收进口袋）' },
  { label: '问问以后', text: '接下来，你有什么打算？' },
]
/** With this suggestion, the player of an open story asks for its ending. */
export const LAST_PAGE = { label: '写下结局', text: '（翻到最后一页，让故事停在这里）' }

const TALK = { first: GREETINGS, middle: QUESTIONS }

export const offerChoices = (isAlone: boolean, moment: keyof typeof TALK = 'middle') => (isAlone ? MOVES : TALK[moment])

/** The suggestions after the end of the plot. The first one asks for an ending if the story has none yet. */
export function offerLastChoices(turn: number, hasEnding: boolean) {
  const first = (turn * 3) % LAST_WORDS.length
  const words = LAST_WORDS.slice(first, first + 3)
  return hasEnding ? words : [LAST_PAGE, ...words.slice(1)]
}
