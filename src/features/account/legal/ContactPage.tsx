/*
 * Shows the operator's contact details as a list of labels and values, between an introduction and
 * a note on reporting content. The rows are built at render from the `operator` settings and the
 * shared answer time, so this page and the contact sections of the legal texts draw on the same
 * values.
 */
import { Fragment } from 'react'
import { operator } from '@/shared/operator'
import { PageFrame } from '@/ui/PageFrame'
import styles from './legal.module.css'
import { ANSWER_TIME } from './legalTexts'

export default function ContactPage() {
  // The label is also the React key of its row, so two rows must not share one.
  const rows: [label: string, value: string][] = [
    ['运营主体', operator.name],
    ['注册地址', operator.address],
    ['客服邮箱', operator.mail],
    ['答复时限', ANSWER_TIME],
  ]
  return (
    <PageFrame title="联系我们">
      <div className={styles.document}>
        <p className={styles.introduction}>
          如果你对账号、付费、内容、个人信息保护或未成年人保护有任何疑问、投诉或请求，可以通过以下方式联系我们。
        </p>
        <dl className={styles.contact}>
          {rows.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>
                {value.split(/(?=@)/).map((part) => (
                  // a mail address that needs two lines is split at its "@"
                  <Fragment key={part}>
                    <wbr />
                    {part}
                  </Fragment>
                ))}
              </dd>
            </div>
          ))}
        </dl>
        <p className={styles.introduction}>
          对内容或用户的举报，也可以直接在对应的智能体、动态或评论上使用“举报”功能，处理结果会通过系统通知告诉你。
        </p>
      </div>
    </PageFrame>
  )
}
