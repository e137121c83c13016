import type { RefObject } from 'react';
import { globals } from '#core/globals.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { asTyped } from '#core/typed-text.ts';
import type { Alert } from '#model/play/alerts.ts';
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

/** Turns the alerts of the team into sounds, notices and opened pages until it is stopped. */
export function announceAlerts(play: Play, map: RefObject<MapScreen | null>): Stop {
  prepareSound();
  const handle = (alert: Alert) => {
    const { groupId, link, linkId = '', message, type, openDirect } = alert;
    if (!clientState.get(recordingVideo)) playSound();
    phone.vibrate(200);

    if (openDirect && link === 'open-inbox') {
      goTo('play.assignments_new.item_new', { _id: groupId, _eventId: linkId }, { skipAnimation: true });
    } else if (openDirect && link === 'open-compass') {
      map.current?.openEventCompass(linkId);
    } else if (!openDirect && !isInChat(alert)) {
      const text = parseMarkdown(message, true) ?? asTyped('');
      noticeLater(text, globals.ALERT_INTERVAL, type, { theme: play.theme, link, linkId, type, message: text });
    }
  };
  return followAlerts(pageClient(), play.team._id, handle, isStranded(play));
}
