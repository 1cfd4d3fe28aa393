import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import styles from './askForAnswer.module.css'
import type { CoupleAnswers } from './coupleAnswers'

interface AnswerDialogProps {
  answers: CoupleAnswers
  question: string
  close: (wantsToSend?: boolean) => void
}

function AnswerDialog({ answers, question, close }: AnswerDialogProps) {
  const text = useHolder(answers.draft)
  return (
    <AppDialog
      title="今日情侣问答"
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => close()} />
          <TextButton
            label="发给 ta"
            testId="romance-answer-send"
            onTap={text.trim() ? () => close(true) : undefined}
          />
        </>
      }
    >
      <p className={styles.question}>{question}</p>
      <FormTextField
        value={text}
        onChange={answers.write}
        hint="写下你的回答，会发给 ta"
        maxLength={500}
        minLines={3}
        maxLines={6}
        autoFocus
        testId="romance-answer-input"
      />
    </AppDialog>
  )
}

/** Returns true if the user wants to send the answer. */
export const askForAnswer = async (answers: CoupleAnswers, question: string): Promise<boolean> =>
  (await showAppDialog<boolean>(({ close }) => (
    <AnswerDialog answers={answers} question={question} close={close} />
  ))) === true
