import './check-text.css';
import { Button } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { withoutMarks } from '#core/inline-marks.ts';
import { translatePrioritized } from '#core/languages.ts';
import { trimString } from '#core/texts.ts';
import { Teams } from '#model/play/teams.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { useConsole } from '../console.ts';
import { rulesOf, triesAllowed } from './check-rules.ts';
import type { OpenCheck } from './open-validations.ts';

const MAX_LENGTH = 140;

const Line = observer(({ caption, children }: { caption: string; children: ReactNode }) => (
  <p>
    <b>{caption}</b> <span>{children}</span>
  </p>
));

const Question = observer(({ text }: { text: string }) => {
  const { theme } = useConsole();
  const caption = i18n.__('gameleader_checks_question');
  return (
    <Line caption={caption}>
      {trimString(text, MAX_LENGTH, true)}
      {text.length > MAX_LENGTH && (
        <Button
          className={inColours(theme, 'buttonTertiary', 'textButtonTertiary')}
          size="compact-md"
          ml={6}
          onClick={() => void tell({ title: caption, text })}
        >
          ...
        </Button>
      )}
    </Line>
  );
});

/** The question and the team's answer, as both read on the phone that answered. */
export const GameleaderChecksBody = observer(({ item }: { item: OpenCheck }) => {
  const { group } = useConsole();
  const { userAction, data, teamId } = item;
  const own = data?.language || Teams.live.findOne(teamId)?.teamLanguage || i18n.getLanguage();
  const language = languageOfAssignment(userAction, own);
  const question = withoutMarks(userAction.question?.[language]);
  const isOpenQuestion = userAction.actionType === 'askopenquestion';
  const rules = rulesOf(item, group.game.actions);
  const tries = triesAllowed(rules);
  return (
    <div className="check-text">
      {['askopenquestion', 'askphoto', 'askvideo'].includes(userAction.actionType) && <Question text={question} />}
      {isOpenQuestion && (
        <>
          <Line caption={i18n.__('gameleader_checks_answer')}>{data?.answer}</Line>
          <Line caption={i18n.__('gameleader_checks_correctanswer')}>
            {rules.answer?.[language] || translatePrioritized(rules.answer)}
            {rules.altAnswer?.[language] && <i> ({rules.altAnswer[language]})</i>}
          </Line>
        </>
      )}
      <p>
        {i18n.__('gameleader_checks_try')} {userAction.try} {i18n.__('gameleader_checks_of')}{' '}
        {tries === 'unlimited' ? i18n.__('gameleader_checks_unlimited') : tries}
      </p>
    </div>
  );
});
