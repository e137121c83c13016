import { serverNow } from '#platform/shared/clock.ts';
import './assignment-list.css';
import { observer } from 'mobx-react-lite';
import { parseMarkdown, trimMarked } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { Icon } from '#ui/icon.tsx';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { goTo } from '#ui/navigation.ts';
import { useNow } from '#ui/use-now.ts';
import { inboxNames } from '../play/inbox-names.ts';
import { usePlay } from '../play/play.ts';
import { Page } from '../ui/page.tsx';
import { useWording } from '../ui/wording.ts';
import { summaryOf } from './assignment-content.ts';
import { isOpen, isWaiting, statusLabel } from './assignment-status.ts';
import { NavigationSlider } from './inbox-switch.tsx';
import { type Assignment, nameOf, openAssignments } from './open-assignments.ts';

const longestSummary = 100;

const AssignmentItem = observer(({ assignment, now }: { assignment: Assignment; now: number }) => {
  const { group, theme } = usePlay();
  const { userAction } = assignment;
  const { title, text } = summaryOf(userAction, languageOfAssignment(userAction));
  const label = statusLabel(userAction, now);
  const isSticky = userAction.status === 'sticky';
  const open = () =>
    goTo(
      'play.assignments_new.item_new',
      { _id: group._id, _eventId: writeTriggerKey(assignment) },
      { skipAnimation: true, ...(isSticky && { sticky: true }) },
    );
  return (
    <button
      type="button"
      className="assignmentItem"
      style={themeProvider.assignmentItem(theme)}
      disabled={!isOpen(userAction, now)}
      onClick={open}
    >
      <strong style={themeProvider.assignmentHeader(theme)}>{title}</strong>
      {text && <span className="summary">{parseMarkdown(trimMarked(text, longestSummary))}</span>}
      {label && (
        <span
          className={`statusLabel ${userAction.status}`}
          style={userAction.status === 'declined' ? undefined : themeProvider.assignmentDetailLabel(theme)}
        >
          {label}
        </span>
      )}
      {isOpen(userAction, now) && !isSticky && (
        <span className="open" style={themeProvider.assignmentDetailButton(theme)}>
          <Icon name="next" size={22} />
        </span>
      )}
    </button>
  );
});

/** The page with all assignments and messages that wait for the team, newest first. */
export default observer(function AssignmentsPage() {
  const { group, team, theme } = usePlay();
  const wording = useWording();
  const assignments = openAssignments(team);
  const now = useNow(assignments.some(({ userAction }) => isWaiting(userAction, serverNow())));
  return (
    <Page title={inboxNames(group).assignments} head={<NavigationSlider side="right" />}>
      {assignments.length > 0 ? (
        <ul className="assignmentList">
          <EachIfDrawable>
            {assignments.map(assignment => (
              <li key={nameOf(team._id, assignment)}>
                <AssignmentItem assignment={assignment} now={now} />
              </li>
            ))}
          </EachIfDrawable>
        </ul>
      ) : (
        <p style={themeProvider.generalText(theme)}>{wording('new_player_inbox_assignments_empty')}</p>
      )}
    </Page>
  );
});
