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
