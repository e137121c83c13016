import type { getLatestAlert } from '#model/play/alert-operations.ts';
import type { Alert } from '#model/play/alerts.ts';
import type { Client } from '#platform/client/client.ts';
import type { Stop } from '#platform/client/phone/phone.ts';
import { remote } from '#platform/client/remote.ts';
import { latestAlert } from '../client-state.ts';

/**
 * Hands over each alert of the team once, also the last one that opened something while this phone was away. Whoever is
 * stranded gets that one again: the page before has opened it, and was loaded anew at that moment.
 */
export function followAlerts(client: Client, teamId: string, handle: (alert: Alert) => void, isStranded = false): Stop {
  const askForMissed = remote<typeof getLatestAlert>('getLatestAlert', { client });
  const latest = latestAlert(teamId);
  let handledId: string | undefined;
  let isOver = false;

  const take = (alert: Alert) => {
    handledId = alert.id;
    if (alert.openDirect) client.state.set(latest, alert.id);
    handle(alert);
  };
  const catchUp = async (again = false) => {
    const missed = await askForMissed(teamId, again ? undefined : client.state.get(latest)).catch(() => null);
    // The alert may have come by the stream while the server answered.
    const isHandled = missed?.id === handledId || (!again && missed?.id === client.state.get(latest));
    if (missed && !isOver && !isHandled) take(missed);
  };

  const stream = client.stream('Alerts');
  const stopListening = stream.on<Alert>(teamId, alert => alert.id !== handledId && take(alert));
  const stopCatchingUp = stream.onReconnect(() => void catchUp());
  void catchUp(isStranded);
  return () => {
    isOver = true;
    stopListening();
    stopCatchingUp();
  };
}
