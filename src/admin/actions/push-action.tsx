/*
 * Offers to bring one action up to date in the Locations that hold an older copy. PushAction looks
 * for those Locations when it appears and after each new version or push, and shows a button only
 * if there are some. The button saves, looks again, asks for consent and starts a job; the id of
 * that job puts a progress display in place of the button. When the job is complete, the outcome
 * is told and a new look begins.
 */
import { Anchor, Button, Text } from '@mantine/core';
import ArrowRight from 'lucide-react/icons/arrow-right';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useState } from 'react';
import { AdminPushUpdatesProgressContainer } from '#admin/ui/push-progress.tsx';
import { chosenCustomer } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Action } from '#model/content/actions.ts';
import { type checkPushUpdatesAvailable, pushGameElements } from '#model/push/push-operations.ts';
import { pushableFields } from '#model/push/pushable-fields.ts';
import { remote } from '#platform/client/remote.ts';
import { ask, tell, tellFailure } from '#ui/kit/dialogs.tsx';
import { goTo, pathTo } from '#ui/navigation.ts';
import { askWorker } from '#ui/worker.ts';
import { groupsLeft } from '../push/groups-behind.ts';
import { outdatedLocations } from '../push/use-updates.ts';
import { useActionEditor } from './action-editor.ts';

/**
 * Both the state before the first answer and the result when a look fails; its type serves for all
 * answers.
 */
const none = { ids: [] as string[], waiting: 0 };

/**
 * The Locations that hold an older copy of the action, and how many more get it only with all other changes; of one
 * customer, where the staff chose one.
 */
async function locationsBehind(actionId: string, customer: string | undefined): Promise<typeof none> {
  const answer = await askWorker(client =>
    remote<typeof checkPushUpdatesAvailable>('checkPushUpdatesAvailable', { client })(
      'singleAction',
      actionId,
      true,
      customer,
    ),
  );
  // An answer of another shape counts as no Locations behind.
  return typeof answer === 'object' && 'ids' in answer ? { ids: answer.ids, waiting: answer.waiting ?? 0 } : none;
}

/** Tells what the Locations have got, and leads to where their groups get it: those still play what was corrected. */
async function tellOutcome(gameTypeId: string, ids: readonly string[]): Promise<void> {
  // This covers the whole game type, so the next line keeps only the Locations of this push.
  // Groups that lag elsewhere don't spoil the message of success.
  const outdated = await askWorker(client => outdatedLocations(gameTypeId, client));
  const groups = groupsLeft(outdated.filter(({ _id }) => ids.includes(_id)));
  const title = i18n.__('admin_push_individual_confirmation', { locations: ids.length });
  if (!groups) return tell({ kind: 'success', title });
  const toPage = await ask({
    title: i18n.__('admin_push_confirmation_partly'),
    text: groups,
    confirm: i18n.__('admin_gametype_push_button'),
    cancel: i18n.__('close'),
  });
  if (toPage) goTo('gametype.push-updates', { _id: gameTypeId });
}

/** Passes the latest changes of this one action on to the Locations that have it. */
export const PushAction = observer(({ action }: { action: Action }) => {
  const { _id, gameTypeId, version } = action;
  const { saveFirst } = useActionEditor();
  const [locations, setLocations] = useState(none);
  const [jobId, setJobId] = useState<string>();
  // Only the change of this number matters: it makes the effect below look again when nothing else
  // has changed.
  const [round, setRound] = useState(0);
  const customer = chosenCustomer();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the action, and each push, may alter it.
  useEffect(() => {
    // An answer that comes after the action, customer, version or round has changed is dropped.
    // Otherwise a slow early answer could overwrite a later one.
    let isWanted = true;
    const take = (found: typeof none) => isWanted && setLocations(found);
    // A failed look hides the button and tells nobody, since the author asked for nothing yet.
    locationsBehind(_id, customer).then(take, () => take(none));
    return () => {
      isWanted = false;
    };
  }, [_id, customer, version, round]);

  const push = async () => {
    // A save that doesn't succeed ends the push before anything is asked.
    if (!(await saveFirst())) return;
    // What has just been saved is new to further Locations.
    const behind = await locationsBehind(_id, customer).catch(() => locations);
    // The state has to hold the very list that is pushed, because complete reads it to tell the
    // outcome. If the second look failed, this is the list of the look before.
    setLocations(behind);
    const { ids } = behind;
    if (!ids.length) return;
    // The number comes from the look after the save, so the author agrees to what will really be
    // pushed.
    const isWanted = await ask({
      kind: 'warning',
      title: i18n.__('admin_push_individual_warning_caption'),
      text: i18n.__('admin_push_individual_warning_body', { locations: ids.length }),
      confirm: i18n.__('admin_push_individual_warning_confirm'),
      cancel: i18n.__('admin_cancel_button'),
    });
    if (!isWanted) return;
    // Names all fields of an action that can be pushed, not just those that were edited.
    const fields = [{ type: 'actions' as const, attributes: Object.keys(pushableFields.actions) }];
    // A started job gives its id, which brings up the progress display; a failed start leaves the
    // button for another try.
    await pushGameElements(fields, ids, gameTypeId, _id, false).then(setJobId, () => {
      setJobId(undefined);
      void tell({ kind: 'error', title: i18n.__('admin_push_individual_error') });
    });
  };
  // The progress display goes first, then the outcome is told. The new look waits until the author
  // has closed that dialog, and follows even if telling failed.
  const complete = useCallback(async () => {
    setJobId(undefined);
    await tellOutcome(gameTypeId, locations.ids).catch(tellFailure);
    setRound(before => before + 1);
  }, [gameTypeId, locations]);

  if (jobId) return <AdminPushUpdatesProgressContainer currentJobId={jobId} completeCallback={complete} />;
  return (
    <>
      {locations.waiting > 0 && (
        <Text fz="sm">
          {i18n.__('admin_push_individual_waiting', { count: locations.waiting })}{' '}
          <Anchor inherit fw={600} href={pathTo('gametype.push-updates', { _id: gameTypeId })}>
            {i18n.__('admin_gametype_push_button')}
          </Anchor>
        </Text>
      )}
      {locations.ids.length > 0 && (
        <Button
          variant="subtle"
          size="xs"
          style={{ alignSelf: 'end' }}
          rightSection={<ArrowRight size={14} aria-hidden />}
          onClick={() => void push()}
        >
          {i18n.__('admin_push_individual_link_text')}
        </Button>
      )}
    </>
  );
});
