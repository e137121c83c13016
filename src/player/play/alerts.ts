import type { Alert } from '#model/play/alerts.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import type { Stop } from '#platform/client/phone/phone.ts';
import { latestAlert } from '../client-state.ts';

/** Hands over each alert of the team once, also the last one that opened something while this phone was away. */
export function followAlerts(teamId: string, handle: (alert: Alert) => void): Stop {
  const client = pageClient();
  const latest = latestAlert(teamId);
  let handledId: string | undefined;
  let isOver = false;

  const take = (alert: Alert) => {
    handledId = alert.id;
    if (alert.openDirect) clientState.set(latest, alert.id);
    handle(alert);
  };
  const catchUp = async () => {
    const question = client.callByName('getLatestAlert', teamId, clientState.get(latest));
    const missed = (await question.catch(() => null)) as Alert | null;
    // It may have come by the stream while the server answered.
    if (missed && !isOver && missed.id !== clientState.get(latest)) take(missed);
  };

  const stream = client.stream('Alerts');
  const stopListening = stream.on<Alert>(teamId, alert => alert.id !== handledId && take(alert));
  const stopCatchingUp = stream.onReconnect(catchUp);
  void catchUp();
  return () => {
    isOver = true;
    stopListening();
    stopCatchingUp();
  };
}
