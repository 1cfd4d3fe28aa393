import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { MarkdownMessage } from './MarkdownMessage'

test("an agent's Markdown shows no HTML elements, and links only to web pages", async () => {
  const text = [
    '**好** [网页](https://example.com/a?b=1&c=2) [坏](javascript:alert(1)) ![图](data:image/png;base64,x)',
    '<img src=x onerror=alert(1)><script>alert(1)</script> &lt;i&gt; &amp;amp;',
    '```',
    '<b>码</b>  ',
    '',
    '```',
  ].join('\n')
  const { container } = await render(<MarkdownMessage text={text} size={16} />)
  await expect.element(page.getByRole('strong')).toHaveTextContent('好')
  const links = Array.from(container.querySelectorAll('a'), (link) => link.getAttribute('href'))
  expect(links).toEqual(['https://example.com/a?b=1&c=2'])
  expect(container.querySelector('img, script, b, i')).toBeNull()
  expect(container.textContent).toContain('<img src=x onerror=alert(1)><script>alert(1)</script> <i> &amp;')
  const block = container.querySelector('pre')
  expect(block?.textContent).toBe('<b>码</b>')
  expect(block && getComputedStyle(block).fontSize).toBe('15px')
})
