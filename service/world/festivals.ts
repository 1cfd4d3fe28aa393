/*
 * Keeps the texts of the festivals and turns one of them into a complete HTML page. The key of a
 * festival is also the name in the addresses of its page and its banner picture, so `festivalLink`
 * leads to the page that `writeFestivalPage` makes only when both get the same key.
 */
import type { SceneName } from './pictures/scenes'

interface Festival {
  scene: SceneName
  title: string
  note: string
  /** The programme, under headings. */
  parts: readonly (readonly [heading: string, text: string])[]
}

export const FESTIVALS: Record<string, Festival> = {
  'harbour-festival': {
    scene: 'sea',
    title: '海港节',
    note: '这个周末，每座城市都放烟火',
    parts: [
      ['什么时候', '周六和周日，天黑以后。第一束烟火从灯塔那边升起来，最后一束等船都回了港才放。'],
      ['在哪里看', '故事里的每座城市。离海最近的三处是《灯塔不发光的那一夜》《雾岛最后一班船》和《水母邮局》。'],
      ['和谁去', '约一位老朋友，去码头边走走。没有人可约也没关系，进了故事，总有人在等你。'],
    ],
  },
  'slow-letters': {
    scene: 'blossom',
    title: '慢递来信',
    note: '写一封会迟到的信',
    parts: [
      ['怎么参加', '收集三张信纸，写给三年后还记得你的人。'],
      ['寄给谁', '在 vu 里给一位朋友写信。信会迟到，但不会丢。'],
      ['什么时候收到', '说不准。也许在你快要忘记它的那一天。'],
    ],
  },
}

/** The fields of a banner or announcement that lead to a festival's page. */
export const festivalLink = (name: string) => ({
  image_url: `/media/banners/${name}.jpg`,
  jump_type: 'URL',
  jump_value: `/media/festivals/${name}.html`,
})

export function writeFestivalPage(name: string): string | undefined {
  // A plain lookup would also find inherited names such as `constructor`, and the code below would
  // take them for a festival.
  const festival = Object.hasOwn(FESTIVALS, name) ? FESTIVALS[name] : undefined
  // For an unknown name, `readSample` in `media.ts` gets no page, and `mediaFile` goes on to draw
  // a picture instead.
  if (!festival) return undefined
  const { title, note, parts } = festival
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>
body{margin:0;background:#0f0d14;color:#e8e3f1;font:16px/1.8 system-ui,sans-serif}
img{display:block;width:100%}
main{padding:8px 20px 40px}
h2{margin:24px 0 4px;color:#f2c98a;font-size:17px}
p{margin:0}
</style>
<img src="/media/banners/${name}.jpg" alt="${title}：${note}">
<main>${parts.map(([heading, text]) => `<h2>${heading}</h2><p>${text}</p>`).join('')}</main></html>`
}
