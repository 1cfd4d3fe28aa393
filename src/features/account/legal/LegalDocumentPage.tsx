/*
 * Draws one of the legal texts from data: title, dates, version, introduction, key points, then
 * the numbered or named sections. The `document` prop picks the text, and `writeLegalText` builds
 * it anew at each render. The layout is the same for all documents, so a change here shows in all
 * of them.
 */
import type { LegalDocument } from '@/shared/records/legalDocuments'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import styles from './legal.module.css'
import { TERMS_DATE, TERMS_VERSION, writeLegalText } from './legalTexts'

/** A legal text. It is part of the app, so that it can be read before signing in and without a network. */
export default function LegalDocumentPage({ document }: { document: LegalDocument }) {
  // Key points and headings also serve as React keys, so they must differ within a document. A
  // `body` is one string with newline characters between its lines; HTML folds these into spaces
  // by default, so the line breaks depend on the section style.
  const { title, introduction, keyPoints, sections } = writeLegalText(document)
  return (
    <PageFrame title={title}>
      <article className={styles.document} data-testid={`legal-document-${document}`}>
        <header>
          <h2 className={styles.title}>{title}</h2>
          <p className={styles.dates}>
            更新日期：{TERMS_DATE} | 生效日期：{TERMS_DATE}
          </p>
          <p className={styles.dates}>协议版本：{TERMS_VERSION}</p>
          <p className={styles.introduction}>{introduction}</p>
        </header>
        <section className={styles.points}>
          <h3>
            <Icon name="info_outlined" size={18} />
            重点提示
          </h3>
          <ul>
            {keyPoints.map((point) => (
              <li key={point}>{point}</li>
            ))}
          </ul>
        </section>
        {sections.map(({ heading, body }) => (
          <section key={heading} className={styles.section}>
            <h3>{heading}</h3>
            <p>{body}</p>
          </section>
        ))}
      </article>
    </PageFrame>
  )
}
