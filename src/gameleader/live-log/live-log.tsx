import './live-log.css';
import '#ui/engine-signs.css';
import { useVirtualizer } from '@tanstack/react-virtual';
import type { LucideIcon } from 'lucide-react';
import CircleX from 'lucide-react/icons/circle-x';
import Info from 'lucide-react/icons/info';
import Megaphone from 'lucide-react/icons/megaphone';
import SquareCheck from 'lucide-react/icons/square-check';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import type { OldThemeColour } from '#core/theme.ts';
import { humanReadableActionType } from '#model/content/action-captions.ts';
import type { LiveLogItem } from '#model/play/live-log.ts';
import type { NoticeType } from '#model/play/progress.ts';
import { triggerIdOf } from '#model/play/trigger-key.ts';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { anyText } from '#ui/own-text.ts';
import { useConsole } from '../console.ts';

const signs: Partial<Record<NoticeType, LucideIcon>> = {
  info: Info,
  warning: TriangleAlert,
  error: CircleX,
  success: SquareCheck,
};

const clock = (time: Date) => time.toTimeString().slice(0, 8);

const looks = {
  received: ['chatMessageReceived', 'textChatMessageReceived'],
  sent: ['chatMessageSent', 'textChatMessageSent'],
  button: ['buttonPrimary', 'textButtonPrimary'],
} as const satisfies Record<string, readonly [OldThemeColour, OldThemeColour]>;

const Badge = observer(({ look, children }: { look: keyof typeof looks; children?: string }) => {
  const { theme } = useConsole();
  const [ground, text] = looks[look];
  return children ? <span className={`log-badge ${inColours(theme, ground, text)}`}>{children}</span> : null;
});

const Line = observer(({ item, withTeam }: { item: LiveLogItem; withTeam: boolean }) => {
  const { group, teams } = useConsole();
  const { createdAt, teamId, eventId, eventStep, validateStepResult: outcome = {} } = item;
  const trigger = group.game.events.find(({ _id }) => _id === triggerIdOf(eventId));
  const actionType = eventStep?.userAction?.actionType;
  const Sign = (outcome.type && signs[outcome.type]) || Megaphone;
  return (
    <>
      <Badge look="received">{clock(createdAt)}</Badge>
      {withTeam && <Badge look="button">{teams.find(({ _id }) => _id === teamId)?.teamName}</Badge>}
      <Badge look="sent">{anyText(trigger?.eventName)}</Badge>
      {trigger?.genericProperties.eventQuizMode && <Badge look="received">{fixed.quizMode}</Badge>}
      {actionType && <Badge look="button">{humanReadableActionType(actionType)}</Badge>}
      {outcome.display && <Sign size={18} role="img" aria-label={outcome.type} />}
      <span>{parseMarkdown(outcome.message)}</span>
    </>
  );
});

interface LiveLogProps {
  /** The lines, the newest first. */
  livelogitems: readonly LiveLogItem[];
  /** A team's id, or "all". */
  selectedTeam: string;
}

/** The steps of the engine for the teams, a line each. Only the lines in sight are drawn: a long day has thousands. */
export const LiveLog = observer(({ livelogitems, selectedTeam }: LiveLogProps) => {
  const scroller = useRef<HTMLDivElement>(null);
  const [isReadingBack, setReadingBack] = useState(false);
  const list = useVirtualizer({
    count: livelogitems.length,
    getScrollElement: () => scroller.current,
    getItemKey: index => livelogitems[index]?._id ?? index,
    estimateSize: () => 44,
    overscan: 10,
    // New lines come on top, and don't push away those that somebody reads further down.
    anchorTo: isReadingBack ? 'end' : 'start',
  });
  return (
    <div
      ref={scroller}
      className="live-log"
      role="log"
      aria-live="off"
      onScroll={({ currentTarget }) => setReadingBack(currentTarget.scrollTop > 0)}
    >
      <ul style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ key, index, start }) => {
          const item = livelogitems[index];
          return (
            <li key={key} data-index={index} ref={list.measureElement} style={{ transform: `translateY(${start}px)` }}>
              <EachIfDrawable>{item && <Line item={item} withTeam={selectedTeam === 'all'} />}</EachIfDrawable>
            </li>
          );
        })}
      </ul>
    </div>
  );
});
