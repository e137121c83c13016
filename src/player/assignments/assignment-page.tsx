import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { StepEntry } from '#model/play/progress.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { clientState } from '#platform/client/page.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';
import { Page } from '../ui/page.tsx';
import { uploader } from '../uploads/uploader.ts';
import { AssignmentView } from './assignment.tsx';
import { sentAnswer } from './kept-work.ts';
import { findStep, isAssignment, nameOf } from './open-assignments.ts';

/**
 * The step that the route names. While an answer is on its way it stays as it was: its changes show with the reply,
 * which may lead elsewhere.
 */
function useStep(): StepEntry | undefined {
  const { team } = usePlay();
  const { params, query } = currentPage();
  const key = `${params._eventId} ${query.sticky}`;
  const found = findStep(team, params._eventId ?? '', Boolean(query.sticky));
  const shown = useRef({ key, step: found });
  const { step } = shown.current;
  const isAnswered =
    isAssignment(step) &&
    (clientState.get(sentAnswer(nameOf(team._id, step))) || uploader.isAnswering(writeTriggerKey(step)));
  if (!isAnswered || shown.current.key !== key) shown.current = { key, step: found };
  return shown.current.step;
}

/** The page of the assignment that the address names. */
export default observer(function AssignmentContainer() {
  const { group, theme, userDevice } = usePlay();
  const step = useStep();
  const toMap = () => goTo('play.home_new', { _id: group._id });

  // A support device follows its team: when the main device has done the last assignment, there is nothing left here.
  const before = useRef(step);
  useEffect(() => {
    if (!userDevice.main && before.current?.actionId && step && !step.actionId) toMap();
    before.current = step;
  });

  if (isAssignment(step)) return <AssignmentView assignment={step} />;
  return (
    <Page>
      {step && !step.actionId && (
        <p className="isDone" role="status" style={themeProvider.generalText(theme)}>
          {i18n.__('player_assignments_done_caption')}
        </p>
      )}
      <Button className="noAssignment" onClick={toMap}>
        {i18n.__('player_menu_backtomap_linktext')}
      </Button>
    </Page>
  );
});
