import { reaction } from 'mobx';
import type { RefObject } from 'react';
import { globals } from '#core/globals.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { asTyped } from '#core/typed-text.ts';
import type { Alert } from '#model/play/alerts.ts';
import { Teams } from '#model/play/teams.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { phone, type Stop } from '#platform/client/phone/phone.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import { noticeLater } from '#ui/notices.ts';
import { playSound, prepareSound } from '#ui/notification-sound.ts';
import { findStep } from '../assignments/open-assignments.ts';
import { recordingVideo } from '../client-state.ts';
import { followAlerts } from './follow-alerts.ts';
import type { Play } from './play.ts';

/** The part of the map that alerts use. */
export interface MapScreen {
  openEventCompass(eventId: string): void;
}

/** Whether an alert is only of a game leader's message, which the chat shows by itself. */
const isInChat = ({ code }: Alert) => code === globals.GAMELEADER_MESSAGE && currentPage().path.includes('/chat');

/** The page was loaded at an assignment that is done. */
function isStranded({ team }: Play): boolean {
  const { _eventId } = currentPage().params;
  const step = _eventId ? findStep(team, _eventId, false) : undefined;
  return step !== undefined && !step.actionId;
}

/** Milliseconds in which nobody has read what opened. */
const unread = 2000;

/**
 * Opens assignments that come by themselves. Where several come at once, the last one lies over the others: each of these
 * opens again as its players are back on the map, unless they have found it themselves. Until it is stopped.
 */
function openAssignments({ team, group }: Play) {
  const covered: string[] = [];
  let last = { key: '', at: Number.NEGATIVE_INFINITY };
  const show = (key: string) => {
    last = { key, at: performance.now() };
    goTo('play.assignments_new.item_new', { _id: group._id, _eventId: key }, { skipAnimation: true });
  };
  const open = (key: string) => {
    if (last.key !== key && performance.now() - last.at < unread) covered.push(last.key);
    show(key);
  };
  const isNew = (key: string) => {
    const now = Teams.live.findOne(team._id);
    return !!now && findStep(now, key, false)?.userAction?.status === 'new';
  };
  const stop = reaction(currentPage, ({ name, params }) => {
    const found = covered.indexOf(params._eventId ?? '');
    if (found >= 0) covered.splice(found, 1);
    while (name === 'play.home_new' && covered.length) {
      const key = covered.pop();
      if (key && isNew(key)) return show(key);
    }
  });
  return { open, stop };
}

/** Turns the alerts of the team into sounds, notices and opened pages until it is stopped. */
export function announceAlerts(play: Play, map: RefObject<MapScreen | null>): Stop {
  prepareSound();
  const assignments = openAssignments(play);
  const handle = (alert: Alert) => {
    const { link, linkId = '', message, type, openDirect } = alert;
    if (!clientState.get(recordingVideo)) playSound();
    phone.vibrate(200);

    if (openDirect && link === 'open-inbox') {
      assignments.open(linkId);
    } else if (openDirect && link === 'open-compass') {
      map.current?.openEventCompass(linkId);
    } else if (!openDirect && !isInChat(alert)) {
      const text = parseMarkdown(message, true) ?? asTyped('');
      noticeLater(text, globals.ALERT_INTERVAL, type, { theme: play.theme, link, linkId, type, message: text });
    }
  };
  const stop = followAlerts(pageClient(), play.team._id, handle, isStranded(play));
  return () => {
    stop();
    assignments.stop();
  };
}
