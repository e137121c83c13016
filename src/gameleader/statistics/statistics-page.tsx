/*
 * Lets the game leader pick a question and see its answers and the attempts they took. The page
 * offers only questions that this group has answered, read from the live answers, so the choice
 * grows as answers come in. For the picked question the answers are sorted by time, grouped by
 * answerRows for the list, and counted by attemptRows for the second table.
 */
import './statistics-page.css';
import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { withoutMarks } from '#core/inline-marks.ts';
import { humanReadableActionType } from '#model/content/action-captions.ts';
import type { Action } from '#model/content/actions.ts';
import { Answers } from '#model/play/answers.ts';
import { anyText } from '#ui/own-text.ts';
import { useConsole } from '../console.ts';
import { PageBody } from '../ui/page-body.tsx';
import { answerRows, attemptRows } from './answer-rows.ts';
import { AnswerTable, hasRightAnswer, PhotoAnswers } from './answer-table.tsx';
import { AttemptTable } from './attempt-table.tsx';

const captionOf = ({ actionType, genericProperties }: Action) =>
  `${humanReadableActionType(actionType)} - ${withoutMarks(anyText(genericProperties.question))}`;

const QuestionStatistics = observer(({ question }: { question: Action }) => {
  // Oldest first, because answerRows keeps the order in which texts and teams first turn up.
  const answers = Answers.live.find(
    { groupId: useConsole().groupId, actionId: question._id },
    { sort: { createdAt: 1 } },
  );
  const isPhoto = question.actionType === 'askphoto';
  // Whether an answer was right at all is open until its verdict.
  const { manualCheck } = question.genericProperties;
  // attemptRows takes a first answer without a verdict as found. If a lone team's answer still
  // awaited its check, it would show as 1 attempt and 100 %, so such answers stay out here.
  const judged = manualCheck ? answers.filter(({ correct }) => correct !== undefined) : answers;
  // Photos and videos are keyed by their ids and must not be merged like equal texts.
  const rows = answerRows(answers, isPhoto || question.actionType === 'askvideo');
  return (
    <>
      {isPhoto ? <PhotoAnswers question={question} rows={rows} /> : <AnswerTable question={question} rows={rows} />}
      {hasRightAnswer(question) && judged.length > 0 && <AttemptTable rows={attemptRows(judged)} />}
    </>
  );
});

/** The page with the teams' answers to one question, and how soon they were right. */
export default observer(function AnswerStats() {
  const { group, groupId } = useConsole();
  const [chosen, setChosen] = useState<string | null>(null);
  // A set, since a question usually has several answers; filtering the game's actions by it lists
  // each question once and in game order.
  const answered = new Set(Answers.live.find({ groupId }).map(({ actionId }) => actionId));
  const questions = group.game.actions.filter(({ _id }) => answered.has(_id));
  // Undefined when nothing is picked or the select was cleared; then the hint shows in place of
  // the statistics.
  const question = questions.find(({ _id }) => _id === chosen);
  if (!questions.length) {
    return (
      <PageBody>
        <p>{i18n.__('gameleader_stats_select_no_result')}</p>
      </PageBody>
    );
  }
  return (
    <PageBody>
      <Select
        size="lg"
        searchable
        clearable
        autoFocus
        aria-label={i18n.__('gameleader_stats_select_action')}
        placeholder={i18n.__('gameleader_stats_select_action')}
        nothingFoundMessage={i18n.__('gameleader_stats_select_no_result')}
        data={questions.map(action => ({ value: action._id, label: captionOf(action) }))}
        value={chosen}
        onChange={setChosen}
      />
      {question ? (
        <QuestionStatistics key={question._id} question={question} />
      ) : (
        <p>{i18n.__('gameleader_stats_no_action_selected')}</p>
      )}
    </PageBody>
  );
});
