import { useState } from 'react'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import styles from './askForAnswer.module.css'
import { answerPlace } from './coupleTalk'

interface AnswerDialogProps {
  place: string
  question: string
  close: (answer?: string) => void
}

function AnswerDialog({ place, question, close }: AnswerDialogProps) {
  const [text, setText] = useState(() => unsavedTexts.read(place) ?? '')
  const answer = text.trim()
  return (
    <AppDialog
      title="今日情侣问答"
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => close()} />
          <TextButton label="发给 ta" testId="romance-answer-send" onTap={answer ? () => close(answer) : undefined} />
        </>
      }
    >
      <p className={styles.question}>{question}</p>
      <FormTextField
        value={text}
        onChange={(typed) => {
          setText(typed)
          unsavedTexts.keep(place, typed)
        }}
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

/** What was typed stands there again until the agent has it. */
export const askForAnswer = (agentId: string, question: string): Promise<string | undefined> =>
  showAppDialog<string>(({ close }) => <AnswerDialog place={answerPlace(agentId)} question={question} close={close} />)
