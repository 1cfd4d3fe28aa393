import type { MarkedToken, Token, Tokens } from 'marked'
import { Fragment, memo, type ReactNode, useMemo, useState } from 'react'
import { AS_WRITTEN, createMarkdownReader } from './growingMarkdown'
import styles from './MarkdownMessage.module.css'

/** Renders Markdown from its tokens, so that text can never become markup. */
export function MarkdownText({ text }: { text: string }) {
  const [read] = useState(createMarkdownReader)
  const blocks = useMemo(() => read(text), [read, text])
  const groups = Array.from({ length: Math.ceil(blocks.length / GROUP) }, (_, index) =>
    blocks.slice(index * GROUP, (index + 1) * GROUP),
  )
  // biome-ignore lint/suspicious/noArrayIndexKey: as in Pieces
  return groups.map((group, index) => <Group key={index} blocks={group} />)
}

/**
 * Blocks are rendered in groups of this size, so that neither React nor the browser has to check every block of a long
 * reply whenever text arrives.
 */
const GROUP = 16

const Group = memo(
  ({ blocks }: { blocks: readonly Token[] }) => (
    <div className={styles.group}>
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: as in Pieces
        <Block key={index} token={block} />
      ))}
    </div>
  ),
  ({ blocks: old }, { blocks }) => old.length === blocks.length && old.every((block, index) => block === blocks[index]),
)

/** Memoized: while a reply is being written, only its last blocks change. */
const Block = memo(({ token }: { token: Token }) => draw(token))

const draw = (token: Token) =>
  token.type === AS_WRITTEN ? <span className={styles.asWritten}>{token.raw}</span> : drawToken(token as MarkedToken)

/** Text only grows at its end while it is streamed, so the index can be the key. */
function Pieces({ tokens = [] }: { tokens?: readonly Token[] }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: see above
  return tokens.map((token, index) => <Fragment key={index}>{draw(token)}</Fragment>)
}

const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

function drawToken(token: MarkedToken): ReactNode {
  switch (token.type) {
    case 'paragraph':
      return (
        <p>
          <Pieces tokens={token.tokens} />
        </p>
      )
    case 'heading': {
      const Heading = `h${token.depth}` as 'h1'
      return (
        <Heading>
          <Pieces tokens={token.tokens} />
        </Heading>
      )
    }
    case 'list':
      return token.ordered ? (
        <ol start={Number(token.start) || 1}>{token.items.map(drawListItem)}</ol>
      ) : (
        <ul>{token.items.map(drawListItem)}</ul>
      )
    case 'blockquote':
      return (
        <blockquote>
          <Pieces tokens={token.tokens} />
        </blockquote>
      )
    case 'code':
      return (
        <pre className={styles.block}>
          <code>{token.text.trimEnd()}</code>
        </pre>
      )
    case 'table':
      return drawTable(token as Tokens.Table)
    case 'hr':
      return <hr />
    case 'strong':
    case 'em':
    case 'del': {
      const Mark = token.type
      return (
        <Mark>
          <Pieces tokens={token.tokens} />
        </Mark>
      )
    }
    case 'codespan':
      return <code className={styles.code}>{token.text}</code>
    case 'br':
      return <br />
    case 'link':
      return isWebAddress(token.href) ? (
        <a href={token.href} target="_blank" rel="noopener noreferrer">
          <Pieces tokens={token.tokens} />
        </a>
      ) : (
        <Pieces tokens={token.tokens} />
      )
    case 'image':
      return isWebAddress(token.href) ? (
        <img src={token.href} alt={token.text} loading="lazy" decoding="async" referrerPolicy="no-referrer" />
      ) : (
        token.text
      )
    case 'checkbox':
      return token.checked ? '☑ ' : '☐ '
    case 'html':
      return /^<br\s*\/?>\s*$/i.test(token.text) ? <br /> : token.text
    case 'text':
      return 'tokens' in token && token.tokens ? <Pieces tokens={token.tokens} /> : decodeEntities(token.text)
    case 'escape':
      return token.text
    default:
      return null
  }
}

function drawListItem(item: Tokens.ListItem, index: number) {
  return (
    <li key={index} data-task={item.task ? '' : undefined}>
      <Pieces tokens={item.tokens} />
    </li>
  )
}

function drawTable({ header, rows }: Tokens.Table) {
  const drawCells = (cells: Tokens.TableCell[], Cell: 'th' | 'td') =>
    cells.map((cell, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: as in Pieces
      <Cell key={index} style={{ textAlign: cell.align ?? undefined }}>
        <Pieces tokens={cell.tokens} />
      </Cell>
    ))
  return (
    <div className={styles.table}>
      <table>
        <thead>
          <tr>{drawCells(header, 'th')}</tr>
        </thead>
        <tbody>
          {rows.map((cells, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: as in Pieces
            <tr key={index}>{drawCells(cells, 'td')}</tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/** Lets the browser decode an entity. A single entity can't contain markup. */
function decodeEntities(text: string): string {
  if (!text.includes('&')) return text
  const decoder = document.createElement('textarea')
  return text.replace(/&(?:#\d{1,7}|#x[\da-f]{1,6}|[a-z][a-z\d]{1,31});/gi, (entity) => {
    decoder.innerHTML = entity
    return decoder.value
  })
}
