import './push-updates.css';
import { Alert, Button, Paper, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { Page } from '#admin/ui/page.tsx';
import { AdminPushUpdatesProgressContainer } from '#admin/ui/push-progress.tsx';
import { chosenCustomer } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { type GameType, GameTypes } from '#model/content/game-types.ts';
import { allLacks, hasAny } from '#model/push/lacks.ts';
import { type OutdatedLocation, pushGameElements } from '#model/push/push-operations.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { tell, tellFailure } from '#ui/kit/dialogs.tsx';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { askWorker } from '#ui/worker.ts';
import { described, parted, usualFields } from './fields.ts';
import { groupsLeft } from './groups-behind.ts';
import { PushForm, type PushFormProps } from './push-form.tsx';
import { SpeechForm, speechBlockedUntil } from './speech-form.tsx';
import { outdatedLocations, useUpdates } from './use-updates.ts';

/** The operator's own tour: the only game type whose texts are spoken anew from here. */
const speakingType = 'XMiW5doSPpXych8ZH';

/** A mode of the page, which begins with a warning and ends at once. */
function useMode(warning: string, isOnAtFirst = false): [isOn: boolean, toggle: () => Promise<void>] {
  const [isOn, setOn] = useState(isOnAtFirst);
  const toggle = async () => setOn(!isOn && (await isSure(warning, i18n.__('admin_push_confirm'))));
  return [isOn, toggle];
}

/** Tells the outcome of a push, in which groups may have had a part: some changes may have stayed behind. */
function tellOutcome(outdated: readonly OutdatedLocation[], pushToGroups: boolean): Promise<void> {
  if (!outdated.length) return tell({ kind: 'success', title: i18n.__('admin_push_confirmation') });
  const lacks = allLacks(outdated.flatMap(one => (pushToGroups ? [one.lacks, one.groupsLack] : [one.lacks])));
  const text = [
    hasAny(lacks) && i18n.__('admin_push_left', { what: described(lacks) }),
    // All else goes along by itself.
    hasAny(parted(lacks, usualFields).stays) && i18n.__('admin_push_left_help'),
    groupsLeft(outdated),
  ];
  return tell({ title: i18n.__('admin_push_confirmation_partly'), text: text.filter(Boolean).join(' ') });
}

interface PushPageProps {
  gameType: GameType;
  /** Asks anew which changes can be passed on. */
  reload(): void;
}

const PushPage = observer(({ gameType, reload }: PushPageProps) => {
  const { _id: gameTypeId, gameTypeName: names, gameTypePushToAll, genericProperties } = gameType;
  const updates = useUpdates(gameTypeId);
  const [isAdvanced, toggleAdvanced] = useMode(i18n.__('admin_push_advanced_warning'), gameTypePushToAll);
  const [isSpeaking, toggleSpeaking] = useMode(i18n.__('admin_push_tts_warning'));
  const [isProcessing, setProcessing] = useState(false);
  const [job, setJob] = useState<{ id: string; locationIds: readonly string[]; pushToGroups: boolean }>();
  const gameTypeName = names[i18n.getLanguage() ?? ''] || fieldTranslateByPriority(gameType, 'gameTypeName');

  const push: PushFormProps['push'] = (fields, locationIds, pushToGroups) => {
    setProcessing(true);
    pushGameElements(fields, locationIds, gameTypeId, null, pushToGroups).then(
      id => setJob({ id, locationIds, pushToGroups }),
      failure => {
        setProcessing(false);
        void tellFailure(failure);
      },
    );
  };
  const complete = useCallback(async () => {
    try {
      const outdated = await askWorker(client => outdatedLocations(gameTypeId, client));
      const targets = outdated.filter(({ _id }) => job?.locationIds.includes(_id));
      await tellOutcome(targets, !!job?.pushToGroups);
    } catch (failure) {
      await tellFailure(failure);
    }
    reload();
  }, [reload, gameTypeId, job]);

  const failure = updates.failures[isSpeaking ? 'speaking' : 'locations'];
  const canSubmit = isSpeaking ? !speechBlockedUntil() : !!updates.locations?.length;
  const modeButton = (isOn: boolean) => ({ variant: isOn ? 'light' : 'default', 'aria-pressed': isOn });
  return (
    <Page
      title={gameTypeName}
      back={pathTo('gametype.edit', { _id: gameTypeId })}
      actions={
        updates.locations && (
          <>
            {gameTypeId === speakingType && (
              <Button id="ttsMode" {...modeButton(isSpeaking)} onClick={toggleSpeaking}>
                {i18n.__('admin_push_tts')}
              </Button>
            )}
            <Button id="advancedMode" {...modeButton(isAdvanced)} onClick={toggleAdvanced}>
              {i18n.__('admin_push_advanced')}
            </Button>
            <Button type="submit" form="push" disabled={isProcessing || !canSubmit}>
              {i18n.__('admin_push_submit')}
            </Button>
          </>
        )
      }
    >
      {failure !== undefined && (
        <Alert color="red" role="alert" title={i18n.__('page_failed_caption')}>
          <Text fz="sm" mb="sm">
            {whyFailed(failure)}
          </Text>
          <Button variant="default" onClick={reload}>
            {i18n.__('page_retry_linktext')}
          </Button>
        </Alert>
      )}
      {failure === undefined && isSpeaking && (
        <SpeechForm
          gameTypeName={gameTypeName}
          languages={genericProperties.gameTypeLanguages ?? []}
          locations={updates.speaking}
          isProcessing={isProcessing}
        />
      )}
      {failure === undefined && !isSpeaking && (
        <PushForm
          gameTypeName={gameTypeName}
          updates={updates}
          isAdvanced={isAdvanced}
          isProcessing={isProcessing}
          push={push}
        />
      )}
      {isProcessing && (
        <Paper id="downloading" shadow="md" p="lg">
          <AdminPushUpdatesProgressContainer currentJobId={job?.id ?? null} completeCallback={complete} />
        </Paper>
      )}
    </Page>
  );
});

/** The page on which changes of a game type are passed on to its Locations and their groups. */
export default observer(function PushUpdates() {
  const { _id = '' } = currentPage().params;
  const [round, setRound] = useState(0);
  const reload = useCallback(() => setRound(before => before + 1), []);
  const gameType = GameTypes.live.findOne(_id);
  useEffect(() => {
    if (!gameType) goTo('adminMain');
  }, [gameType]);
  return gameType && <PushPage key={`${_id} ${chosenCustomer()} ${round}`} gameType={gameType} reload={reload} />;
});
