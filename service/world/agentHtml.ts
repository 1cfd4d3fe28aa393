/** What an agent answers in HTML, as authors write it: a style pack, a few panels and a block that opens. */
const STYLE = `<style>
.scene{background:linear-gradient(135deg,#3a2338,#22335c);border:1px solid #ffffff2e;border-radius:14px;padding:14px;box-shadow:0 8px 19px #0009}
.scene h3{margin:0 0 6px;color:#ffcf8a}
.scene td{color:#d9d2ea}
</style>`

export const writeSceneCard = (title: string, text: string) => `${STYLE}
<div class="scene">
<h3>${title}</h3>
<p>${text}</p>
<table><tr><td>心情</td><td>平静</td></tr><tr><td>地点</td><td>渡口边的茶馆</td></tr></table>
<details><summary>展开回忆</summary><p>${'那年的渡口，你说会回来。我把灯留在窗上，后来每个雨天都会数一遍路过的伞。'.repeat(3)}</p></details>
</div>`

/** An introduction that its author has made a page of. */
export const writeIntroPage = (name: string, words: string) => `<style>
.intro{padding:18px 14px;border-radius:14px;background:linear-gradient(160deg,#1f3a33,#2b2440);color:#efe7d6;font-family:"Noto Serif SC",serif}
.intro h2{margin:0 0 8px;color:#f2c98a;letter-spacing:4px}
.intro dt{color:#9fd3bd}.intro dd{margin:0 0 10px}
</style>
<div class="intro">
<h2>${name}</h2>
<p>${words}</p>
<dl><dt>营业</dt><dd>日落开门，鸡鸣打烊。下雨天不收诊金。</dd><dt>擅长</dt><dd>安神香、驱寒茶，还有听人把话说完。</dd><dt>忌讳</dt><dd>别吹灭柜台左边那盏灯。</dd></dl>
<details><summary>药铺的规矩</summary><p>${'一、先坐下。二、先喝茶。三、想说什么就说什么，说不出来也没关系，香燃完之前都算你的时间。'.repeat(3)}</p></details>
<p>${'临江的雾总在后半夜起来，把街面、石桥和晾着的草药都收进去。她就着灯抄方子，每抄完一张，就朝窗外看一眼，看有没有人迷了路。'.repeat(5)}</p>
</div>`
