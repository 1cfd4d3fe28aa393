/** An example of HTML in an agent's reply: a style sheet, a few panels and a block that opens. */
const STYLE = `<style>
.scene{background:linear-gradient(135deg,#3a2338,#22335c);border:1px solid #ffffff2e;border-radius:14px;padding:14px;box-shadow:0 8px 19px #0009}
.scene h3{margin:0 0 6px;color:#ffcf8a}
.scene td{color:#d9d2ea}
</style>`

const MEMORY =
  '那年的渡口，船开得比平常早。岸上有人挥手，分不清是送谁。后来每个雨天，我都会数一遍路过的伞：黑的最多，蓝的最少，红的只有一把。数到天黑，就把灯留在窗上，好让晚回来的人看清台阶。'

const HOUSE_RULES =
  '一、先坐下。二、先喝茶。三、想说什么就说什么，说不出来也没关系，香燃完之前都算你的时间。四、药苦，可以皱眉，不可以倒掉。五、欠着的诊金拿故事来抵，好笑的抵两副。六、走的时候把门带上，雾怕生。'

const NIGHTS = [
  '临江的雾总在后半夜起来，把街面、石桥和晾着的草药都收进去。她就着灯抄方子，每抄完一张，就朝窗外看一眼，看有没有人迷了路。',
  '迷路的人真的不少。有赶夜船的货郎，有和家里吵了架的书生，还有一只总来讨鱼干的花猫。她给每一位都倒一碗热的，猫也有份。',
  '柜台后面有三百个小抽屉，贴着她祖父写的签子。第一百零七个一直打不开，她说里头装的是还没有人得过的病。',
  '天快亮时，雾从桥那头退回江里。她吹熄门口的灯笼，只留柜台左边那一盏，再把昨夜听来的故事记在账本背面。',
].join('')

export const writeSceneCard = (title: string, text: string) => `${STYLE}
<div class="scene">
<h3>${title}</h3>
<p>${text}</p>
<table><tr><td>心情</td><td>平静</td></tr><tr><td>地点</td><td>渡口边的茶馆</td></tr></table>
<details><summary>展开回忆</summary><p>${MEMORY}</p></details>
</div>`

/** An introduction that is a page of HTML. */
export const writeIntroPage = (name: string, words: string) => `<style>
.intro{padding:18px 14px;border-radius:14px;background:linear-gradient(160deg,#1f3a33,#2b2440);color:#efe7d6;font-family:"Noto Serif SC",serif}
.intro h2{margin:0 0 8px;color:#f2c98a;letter-spacing:4px}
.intro dt{color:#9fd3bd}.intro dd{margin:0 0 10px}
</style>
<div class="intro">
<h2>${name}</h2>
<p>${words}</p>
<dl><dt>营业</dt><dd>日落开门，鸡鸣打烊。下雨天不收诊金。</dd><dt>擅长</dt><dd>安神香、驱寒茶，还有听人把话说完。</dd><dt>忌讳</dt><dd>别吹灭柜台左边那盏灯。</dd></dl>
<details><summary>药铺的规矩</summary><p>${HOUSE_RULES}</p></details>
<p>${NIGHTS}</p>
</div>`

const PANEL = /每次回复[^<]*(<div[\s\S]*<\/div>)/

/** Returns the panel that the author wants at the beginning of every reply, with each "xxx" filled in. */
export function fillPanel(setting: string, clock: string): string {
  const [, panel] = PANEL.exec(setting) ?? []
  const fillIn = (label: string) => (/时间/.test(label) ? clock : /地点/.test(label) ? '老地方' : '平静')
  return panel ? `${panel.replace(/([^：:｜|>]+[：:]\s*)xxx/g, (_, label) => label + fillIn(label))}\n\n` : ''
}
