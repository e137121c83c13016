/*
 * Shows the answers to one question with the teams behind them, as a table for texts, choices and
 * videos, or as a gallery for photos. Both take rows that were grouped beforehand, and both show a
 * verdict only if the question can have a right answer. For media the answer of a row is an id,
 * which mediaAddress turns into an address for viewing and sharing.
 */
import { Button } from '@mantine/core';
import Video from 'lucide-react/icons/video';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { withoutMarks } from '#core/inline-marks.ts';
import type { Action } from '#model/content/actions.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { anyText } from '#ui/own-text.ts';
import { PictureLayer } from '#ui/picture-layer.tsx';
import { SentPicture } from '#ui/sent-picture.tsx';
import { mediaAddress, ShareMediaBox } from '../checks/answer-media.tsx';
import { useConsole } from '../console.ts';
import { ConsoleTable } from '../ui/console-table.tsx';
import { YesNo } from '../ui/yes-no.tsx';
import type { AnswerRow } from './answer-rows.ts';
import { TeamNames } from './team-names.tsx';

interface AnswersProps {
  question: Action;
  rows: readonly AnswerRow[];
}

/** The sign for a right or wrong answer; none as long as nobody has judged it. */
const Verdict = observer(({ row: { correct } }: { row: AnswerRow }) => {
  const { theme } = useConsole();
  // Only undefined means not judged; false must pass on to the sign for a wrong answer.
  if (correct === undefined) return null;
  return <YesNo value={correct} colours={[applyText(theme.alertSuccess), applyText(theme.alertError)]} />;
});

const VideoAnswer = observer(({ videoId }: { videoId: string }) => {
  const { theme } = useConsole();
  // Without an address the button stays visible but disabled, and the share box is left out.
  const url = mediaAddress({ videoId });
  return (
    <>
      <Button
        className={inColours(theme, 'buttonSecondary', 'textButtonSecondary')}
        leftSection={<Video size={20} aria-hidden />}
        disabled={!url}
        onClick={() => phone.openOutside(url)}
      >
        {i18n.__('gameleader_checks_view_video_buttontext')}
      </Button>
      {url && <ShareMediaBox url={url} theme={theme} />}
    </>
  );
});

/**
 * Links the letter stored as an answer to the field of the question that holds its text.
 */
const choices = { A: 'answerA', B: 'answerB', C: 'answerC', D: 'answerD' } as const;
/**
 * Own keys only: with the in operator, an answer such as "toString" would pass as a choice.
 */
const isChoice = (answer: string): answer is keyof typeof choices => Object.hasOwn(choices, answer);

/** An answer as people read it: a choice with its text. */
function textOf({ actionType, genericProperties }: Action, answer: string): string {
  // For a multiple-choice question, answer B with the text "Oak" reads "B - Oak". Other question
  // types, unknown letters and choices without text fall back to the bare answer, so a typed "B"
  // in an open question stays "B".
  const texts = actionType === 'askmcquestion' && isChoice(answer) ? genericProperties[choices[answer]] : undefined;
  const text = withoutMarks(anyText(texts));
  return text ? `${answer} - ${text}` : answer;
}

/** Whether a question has a right answer: surveys and pickers have none. */
export const hasRightAnswer = ({ actionType, genericProperties }: Action): boolean =>
  !genericProperties.isSurvey && actionType !== 'choicepicker';

/** Every answer to a question, with the teams that gave it. */
export const AnswerTable = observer(({ question, rows }: AnswersProps) => {
  const { theme } = useConsole();
  // Decides on the sign column in head and body alike, so that the cells stay under their
  // headings.
  const isJudged = hasRightAnswer(question);
  // A video row holds an id that means nothing to a reader, so its cell gets a button in place of
  // text.
  const isVideo = question.actionType === 'askvideo';
  return (
    <ConsoleTable className="statistics">
      <thead>
        <tr className={inColours(theme, 'itemBackground', 'textItem')}>
          {isJudged && (
            <th scope="col" className="sign">
              {i18n.__('gameleader_stats_correct_answer')}
            </th>
          )}
          <th scope="col">{isVideo ? 'URL' : i18n.__('gameleader_stats_answer')}</th>
          <th scope="col">{i18n.__('gameleader_stats_team')}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(row => (
          <tr key={row._id}>
            {isJudged && (
              <td className="sign">
                <Verdict row={row} />
              </td>
            )}
            <td>{isVideo ? <VideoAnswer videoId={row.answer} /> : textOf(question, row.answer)}</td>
            <td>
              <TeamNames teamIds={row.teamIds} />
            </td>
          </tr>
        ))}
      </tbody>
    </ConsoleTable>
  );
});

/** The photos that teams sent as answers. A tap shows one large, to be passed on. */
export const PhotoAnswers = observer(({ question, rows }: AnswersProps) => {
  const { theme } = useConsole();
  // The address of the photo shown large; undefined closes the layer. The share box in the layer
  // passes on this same address.
  const [currentImage, setCurrentImage] = useState<string>();
  return (
    <>
      <ul className="photo-answers">
        {rows.map(row => {
          // A photo without an address gets no list item, so the gallery may show fewer items than
          // there are rows.
          const url = mediaAddress({ photoId: row.answer });
          return (
            url && (
              <li key={row._id} className={inColours(theme, 'itemBackground', 'textItem')}>
                <button type="button" onClick={() => setCurrentImage(url)}>
                  <SentPicture src={url} alt={i18n.__('gameleader_checks_view_photo_buttontext')} loading="lazy" />
                </button>
                <p>
                  {hasRightAnswer(question) && <Verdict row={row} />}
                  <TeamNames teamIds={row.teamIds} />
                </p>
              </li>
            )
          );
        })}
      </ul>
      {currentImage && (
        <PictureLayer url={currentImage} onClose={() => setCurrentImage(undefined)}>
          <ShareMediaBox url={currentImage} theme={theme} />
        </PictureLayer>
      )}
    </>
  );
});
