import { serverNow } from '#platform/shared/clock.ts';
import './assignment.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clientState } from '#platform/client/page.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { focusHeading } from '#ui/focus-heading.ts';
import { PageParts } from '#ui/if-drawable.tsx';
import { goBack } from '#ui/navigation.ts';
import { useNow } from '#ui/use-now.ts';
import { usePlay } from '../play/play.ts';
import { Card } from '../ui/card.tsx';
import { Extras } from '../ui/extras.tsx';
import { SignButton } from '../ui/sign-button.tsx';
import { SoundPlayer } from '../ui/sound-player.tsx';
import { useSettled } from '../ui/use-settled.ts';
import { AnswerForm, canBeAnswered } from './answer-form.tsx';
import { submitEvent } from './answering.ts';
import { contentOf } from './assignment-content.ts';
import { isCovered, isOpen, isWaiting } from './assignment-status.ts';
import { Countdown } from './countdown.tsx';
import { draftAnswer, sentAnswer } from './kept-work.ts';
import { MediaArea } from './media-area.tsx';
import { type Assignment, nameOf } from './open-assignments.ts';
import { usePaging } from './paging.ts';
import { Overlay } from './status-overlay.tsx';
import { limitOf, useTimeLimit } from './time-limit.ts';

/** An assignment as its author made it, with the form to answer it. */
export const AssignmentView = observer(({ assignment }: { assignment: Assignment }) => {
  const play = usePlay();
  const { team, theme, userDevice } = play;
  const { userAction } = assignment;
  const name = nameOf(team._id, assignment);
  const now = useNow(isWaiting(userAction, serverNow()));
  const start = useTimeLimit(assignment);
  const paging = usePaging(name, userAction.pages?.length ?? 0);
  const { currentPage, pages } = paging;
  const isSettled = useSettled(`${name} ${currentPage}`);
  const language = languageOfAssignment(userAction);
  const content = contentOf(userAction, currentPage, language);

  const top = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its top.
  useEffect(() => {
    top.current?.scrollIntoView();
  }, [name, currentPage]);
  // The first question gets the focus as the page opens; of those that follow at the same address only this page knows.
  const announced = useRef(name);
  useEffect(() => {
    if (announced.current === name) return;
    announced.current = name;
    const heading = top.current?.querySelector('h1');
    if (heading && !document.activeElement?.closest('dialog, [role=dialog]')) focusHeading(heading);
  }, [name]);

  const isExpired = userAction.status === 'expired';
  const isSticky = userAction.status === 'sticky';
  const sent = clientState.get(sentAnswer(name))?.data;
  const covered = isCovered(userAction, userDevice.main ?? false, now);
  const mayAnswer = userDevice.main || isSticky;
  // An assignment that can't be answered here, or not now, can always be closed.
  const isClosable = !(userAction.nonClosable && mayAnswer && isOpen(userAction, now) && canBeAnswered(userAction));
  const closeLook = content.hasPicture ? themeProvider.backButtonEmphasize(theme) : themeProvider.backButton(theme);
  return (
    <article ref={top} className={`assignment ${covered ? 'isCovered' : ''} ${isSettled ? '' : 'isNew'}`}>
      {isClosable && (
        <SignButton
          icon="close"
          label={i18n.__('close')}
          className="closeAssignment"
          style={closeLook}
          onClick={goBack}
        />
      )}
      {covered && <Overlay userAction={userAction} now={now} />}
      <div className="content" inert={covered}>
        <PageParts>
          <MediaArea {...content} />
          <Card className="details">
            <h1 style={themeProvider.assignmentHeader(theme)}>{content.title}</h1>
            {!isExpired && limitOf(assignment) > 0 && (
              <Countdown key={name} limit={limitOf(assignment)} start={start} />
            )}
            {content.text && <p>{parseMarkdown(content.text)}</p>}
            <Extras {...content} />
            {pages > 1 && (
              <p className="pageCounter">
                {i18n.__('player_assignments_pages', { current: currentPage + 1, total: pages })}
              </p>
            )}
            {content.soundUrl && <SoundPlayer streamUrl={content.soundUrl} config={content.soundConfig} />}
          </Card>
          {!userDevice.main && !isSticky && canBeAnswered(userAction) && (
            <p className="onMainDevice" style={themeProvider.generalText(theme)}>
              {i18n.__('player_triggers_page_warning_main_caption')}
            </p>
          )}
          <AnswerForm
            assignment={assignment}
            disabled={!!sent || !mayAnswer}
            sent={sent}
            draft={draftAnswer(name)}
            continueText={
              isSticky ? i18n.__('player_menu_backtomap_linktext') : userAction.continueText?.[language] || undefined
            }
            paging={paging}
            submitEvent={data => submitEvent(play, assignment, data)}
          />
        </PageParts>
      </div>
    </article>
  );
});
