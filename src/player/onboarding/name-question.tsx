import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { useShortMessage } from '../ui/message-line.tsx';
import { Question } from './question.tsx';

const shortest = 2;
const longest = 25;

interface NameQuestionProps {
  question: string;
  /** What the field starts with. */
  given?: string;
  confirm(name: string): string;
  autoComplete?: string;
  onName(name: string): void;
}

/** Asks for the name of a team or a player. */
export const NameQuestion = observer(({ question, given = '', confirm, autoComplete, onName }: NameQuestionProps) => {
  const [name, setName] = useState(given);
  const [error, show] = useShortMessage();
  return (
    <Question
      question={question}
      error={error}
      confirm={name && confirm(name)}
      value={name}
      maxLength={longest}
      autoComplete={autoComplete}
      onChange={setName}
      onConfirm={() => {
        if (name.length >= shortest && name.length <= longest) onName(name);
        else show(() => i18n.__('new_player_onboarding_player_name_invalid'));
      }}
    />
  );
});
