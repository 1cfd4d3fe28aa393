/**
 * Holds the scripted cases of a memory game as plain data. Both cases have six memories of the
 * same evening and a misplaced one from another, which `memory` builds in the same shape, so that
 * nothing in the structure of a memory shows which kind it is. The difference lies in the words:
 * the pattern in `giveaway` matches the misplaced statement, but none of the six others. The texts
 * for the end of a case then resolve this contradiction.
 */
interface Memory {
  readonly text: string
  readonly hint: string
  /** What the player who has this memory says first, and repeats when asked. */
  readonly statement: string
}

/**
 * The texts of a case depend on each other. If one of `memories` used a word from `giveaway`, its
 * owner would look like the player with the misplaced memory. In the first case, rain occurs in
 * the misplaced memory, so the other six must not mention it.
 */
export interface MindCase {
  readonly title: string
  readonly category: string
  readonly difficulty: 'EASY' | 'NORMAL' | 'HARD'
  readonly opening: string
  /** Memories of the same evening, one for each player. */
  readonly memories: readonly Memory[]
  /** A memory of another evening. */
  readonly misplaced: Memory
  /** The detail that only exists in the misplaced memory. All others deny it when they are asked. */
  readonly giveaway: { words: RegExp; denial: string }
  /**
   * This gives the solution away: in the first case it says outright that it didn't rain.
   */
  readonly truth: string
  readonly epilogue: string
  /**
   * Tells where the misplaced memory comes from. In the second case, the tunnel belongs to the way
   * back.
   */
  readonly closingLine: string
}

/**
 * All three arguments are strings, so the type checker can't notice when two of them are swapped.
 */
const memory = (text: string, hint: string, statement: string): Memory => ({ text, hint, statement })

/**
 * The patterns in here have no `g` flag, so `test` keeps no position between calls, and one shared
 * object gives the same answer each time.
 */
export const MIND_CASES: readonly MindCase[] = [
  {
    title: '停电的天台影院',
    category: '夏夜谜案',
    difficulty: 'NORMAL',
    opening: '那一晚天台放着老电影，第二卷胶片刚换上，整栋楼就黑了。有人在黑暗里拿走了片尾。',
    memories: [
      memory(
        '停电前，我正把汽水递给身边的人，瓶身冰得握不住。银幕上的女主角刚刚转身，字幕停在“等我”两个字上。',
        '想想那两个字出现时，风从哪边吹来。',
        '我记得字幕停在“等我”，然后什么都看不见了。',
      ),
      memory(
        '灯灭的时候我靠着水箱，铁皮还带着白天的热。有人从我左边走过，鞋底踩碎了一颗爆米花。',
        '脚步声是朝放映机去的。',
        '我靠在水箱边上，有人从我左边走向放映机。',
      ),
      memory(
        '我替大家数过椅子，一共七把。恢复供电后只剩六把还朝着银幕，第七把对着楼梯口。',
        '转过去的那把椅子，坐过的人知道原因。',
        '椅子本来有七把，来电以后有一把朝着楼梯。',
      ),
      memory(
        '黑暗里我听见胶片盒的金属扣响了两声，一声开，一声合，中间隔了很短的一口气。',
        '能这么快打开它的人，之前一定碰过。',
        '我听见胶片盒响了两下，很轻，很熟练。',
      ),
      memory(
        '我举着手机照明，光里全是飞虫。照到放映机时，转盘还在慢慢转，空的。',
        '转盘没停，说明离开的人走得不远。',
        '我用手机照过去，转盘空着，却还在转。',
      ),
      memory(
        '来电的那一刻，我看见所有人的影子同时落在银幕上，比人数少了一个。',
        '少的那个影子，后来站在了楼梯口。',
        '灯亮的时候，银幕上的影子少了一个。',
      ),
    ],
    misplaced: memory(
      '停电时雨已经下大了，我把外套罩在放映机上，听见雨点敲着铁皮棚顶。等灯亮起来，每个人的头发都是湿的。',
      '那场雨，每一滴都很清楚。',
      '那时雨下得很大，我拿外套盖住了放映机。',
    ),
    giveaway: { words: /雨|淋|天气/, denial: '下雨？我不记得那一晚下过雨。' },
    truth: '那一晚没有下雨。片尾是大家一起藏起来的：放映员第二天就要离开这座城市，没有人想看见“剧终”。',
    epilogue: '很久以后，有人在旧外套的口袋里摸到一小段胶片。对着光，能看见女主角又转了回来。',
    closingLine: '记错的那场雨，其实下在送他离开的第二天。',
  },
  {
    title: '末班列车的第九节',
    category: '雪夜回声',
    difficulty: 'EASY',
    opening: '末班列车被大雪困在两站之间。八节车厢的乘客，都说自己听见了第九节的敲门声。',
    memories: [
      memory(
        '车停下时，我手里的热茶晃出来一点，在小桌上结成一圈水印。窗外白得分不清天和地。',
        '水印干掉之前，敲门声响了三下。',
        '车一停，我的茶就洒了，接着有人敲了三下门。',
      ),
      memory(
        '列车员从我身边跑过去，钥匙串响得很急。他经过时说了一句：后面没有车厢了。',
        '他说这句话的时候，没有看任何人。',
        '列车员跑过去，说后面已经没有车厢了。',
      ),
      memory(
        '我趴在最后一扇门的玻璃上，雪地里有一串脚印，从铁轨中间走过来，停在门外。',
        '脚印只有来的，没有去的。',
        '我看见雪地上有一串脚印，停在最后一扇门外。',
      ),
      memory(
        '有人分给我半块巧克力，说能撑到天亮。那只手很凉，袖口沾着没化的雪。',
        '车厢里很暖，雪早该化了。',
        '有人给了我半块巧克力，他的袖口上有雪。',
      ),
      memory(
        '我数过行李架上的箱子，停车前是十一只，开车后是十二只。多出来的那只很旧，没有写名字。',
        '箱子的把手上系着一截红线。',
        '行李架上多了一只旧箱子，没有名字。',
      ),
      memory(
        '列车重新开动时，广播里报了一个早就撤掉的站名。没有人下车，可车门还是开了一次。',
        '门开的那几秒，雪没有飘进来。',
        '广播报了一个已经没有的站，车门开了一下。',
      ),
    ],
    misplaced: memory(
      '车停在隧道里，四周漆黑，我闻到潮湿的石头味。有人说外面在下雨，水顺着车窗一直往下流。',
      '那时窗外什么也看不见，四面都是石头。',
      '车停在隧道里，外面很黑，一直在滴水。',
    ),
    giveaway: { words: /隧道|雨|滴水/, denial: '那一晚只有雪，车停在雪地里。' },
    truth: '雪夜里上车的，是二十年前在那一站等末班车的人。大家替他留了座位，谁也没有说破。',
    epilogue: '天亮后，第十二只箱子不见了。行李架上留着一小截红线，打了一个很漂亮的结。',
    closingLine: '隧道是回程才经过的。有人把归途，记成了出发。',
  },
]
