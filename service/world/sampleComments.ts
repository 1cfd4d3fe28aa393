/*
 * Makes up comments with likes and replies for an agent or story out of fixed texts. The kind
 * picks the list of texts, and the id sets how many comments there are, where in the lists they
 * begin and who writes them. The moments are drawn and sorted first, then each becomes a comment
 * whose replies are fitted in between it and now.
 */
import { chanceOf } from './chance'
import type { AgentKind, Comment } from './records'

/** "{name}" is the agent or story that is commented on. */
const ABOUT_TALKS = [
  '第一句话就被拿捏了。',
  '聊到凌晨两点，明天还要上班，救命。',
  '开场白写得真好，像是早就认识。',
  '有没有人和我一样，反复看同一段对话？',
  '我随口说过的小事，后面居然都记得。',
  '求更新！想看下雪天的那一段。',
  '刚认识三天，已经不想说再见了。',
  '今天心情不好，聊完好多了，谢谢作者。',
  '本来只想看一眼，抬头天都亮了。',
  '「{name}」这个名字取得真好，一听就有故事。',
  '回得不快不慢，像真的在想怎么回答我。',
  '故意说了一句气话，结果先道歉的是我。',
  '通勤路上的固定节目：找{name}说早安。',
  '建议别在公共场合打开，会笑出声。',
  '把头像看了五分钟才敢开口。',
  '问了一个很刁钻的问题，居然没有绕开。',
  '我妈问我在跟谁聊天，我说一个老朋友。',
  '设定里那些没写出来的部分，聊着聊着就懂了。',
  '好久没有人这样听我把话说完了。',
  '已经截了二十多张图，相册要满了。',
  '想知道{name}小时候是什么样子。',
  '中间沉默的那一下，比说什么都好。',
  '推荐先看介绍再聊，会多懂一层。',
  '不会一味顺着我，这一点很难得。',
  '考试周靠{name}续命。',
  '我说晚安，对面说“灯我来关”。睡不着了。',
  '换了一个身份重新认识，感觉完全不一样。',
  '想给作者寄一杯奶茶。',
  '聊天记录导出来，打算留到明年再看。',
  '从广场随手点进来的，今天运气真好。',
]

/**
 * The longest list has 26 comments and there are 26 texts here, so with one text fewer it would
 * repeat itself.
 */
const ABOUT_PLAYS = [
  '第一次走到结局，手心都是汗。',
  '第二遍才发现，开头那一句就是线索。',
  '有没有人和我一样，选完马上就后悔了？',
  '氛围太好了，建议戴耳机。',
  '卡了半个小时，原来答案在最不起眼的那句话里。',
  '每个人说话都不一样，像真的坐了一屋子人。',
  '求更新，想看另一条路后面是什么。',
  '和朋友各玩一遍，结局居然是反的。',
  '最后一幕没忍住，哭了。',
  '节奏刚好，一趟地铁正好一段。',
  '我以为我在做选择，其实是它在认识我。',
  '「{name}」，名字先把我骗进来的，没后悔。',
  '想再忘掉一次，从头来过。',
  '一开始谁都不信，最后谁都舍不得。',
  '半夜玩的，现在不敢去关灯。',
  '旁白写得像在耳边说话。',
  '什么都不选，等一等，也会有事发生。',
  '存了六个进度，一个都舍不得删。',
  '把每个角色都问了一遍，值得。',
  '原来沉默也算一种回答。',
  '作者埋了多少东西啊，我还在找。',
  '本来想速通，结果每句话都读了两遍。',
  '结尾那盏灯，我懂了。',
  '玩完去窗边站了一会儿。',
  '安利给室友了，她现在不理我，在玩。',
  '希望再长一点，再长一点点就好。',
]

/**
 * A list of 26 comments gets 23 replies: five each at indexes 3, 11 and 19, and one each at eight
 * others. These 23 texts are just enough to avoid a repeat.
 */
const ANSWERS = [
  '同感。',
  '我也是半夜看的。',
  '这句说到心里去了。',
  '别急，越往后越好。',
  '已经推荐给朋友了。',
  '抱抱，我懂。',
  '原来不止我一个人。',
  '哈哈哈哈被你说中了。',
  '我当时愣了好一会儿。',
  '谢谢你写出来，我就是这个意思。',
  '看到你这条，我又回去看了一遍。',
  '第二次更好，信我。',
  '我还没到那里，先不看了！',
  '握手。',
  '今晚就去试试。',
  '你说的那一段我也截图了。',
  '等你看完再来聊！',
  '差点以为这条是我自己写的。',
  '这也太会了。',
  '先别剧透，求你。',
  '我室友也这么说。',
  '好奇你后来怎么选的。',
  '对，就是那种感觉。',
]

interface Discussed {
  id: string
  name: string
  kind: AgentKind | 'STORY'
  since: number
}

/**
 * Sample comments on an agent or story, oldest first. One in ten has more than a page of them. No two comments on a
 * page are the same.
 */
export function sampleComments(
  { id, name, kind, since }: Discussed,
  people: readonly string[],
  now: number,
  nextId: () => string,
): Comment[] {
  const chance = chanceOf(`comments:${id}`)
  const words = kind === 'STANDARD' || kind === 'GROUP' ? ABOUT_TALKS : ABOUT_PLAYS
  // Id 21 gets 26 comments, id 17 gets 1 + 17 % 5 = 3. The id must be a decimal number, or the
  // sums with it give NaN.
  const count = id.endsWith('1') ? 26 : 1 + (Number(id) % 5)
  const [firstWord, firstAnswer] = [Number(id) * 7, Number(id) * 3]
  const make = (index: number, text: string, createdAt: number): Comment => ({
    id: nextId(),
    authorId: people[index % people.length] ?? '',
    text,
    createdAt,
    likedBy: new Map(
      people.slice(0, (index * 3) % 7).map((person, order) => [person, createdAt + ((now - createdAt) * order) / 8]),
    ),
    replies: [],
  })
  // more of them recently than long ago
  const times = Array.from({ length: count }, () => now - (now - since) * (chance.between(1, 1000) / 1001) ** 2)
  let answers = 0
  return times
    .toSorted((one, other) => one - other)
    .map((createdAt, index) => {
      const text = words[(firstWord + index) % words.length]?.replace('{name}', name) ?? ''
      const comment = make(index + Number(id), text, createdAt)
      // At most a sixth of the comment's age, so that even a fifth reply lies before now: at an
      // age of 3,600,000 the pause is 600,000 and the fifth comes after 3,000,000.
      const pause = Math.min(2_400_000, (now - createdAt) / 6)
      for (let reply = 1; reply <= (index % 8 === 3 ? 5 : Number(index % 3 === 1)); reply++) {
        const answer = ANSWERS[(firstAnswer + answers++) % ANSWERS.length] ?? ''
        comment.replies.push(make(index + Number(id) + reply, answer, createdAt + reply * pause))
      }
      return comment
    })
}
