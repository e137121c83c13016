import './push-updates.css';
import { Button, Paper } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { Page } from '#admin/ui/page.tsx';
import { AdminPushUpdatesProgressContainer } from '#admin/ui/push-progress.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { type GameType, GameTypes } from '#model/content/game-types.ts';
import { pushGameElements } from '#model/push/push-operations.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { tell, tellFailure } from '#ui/kit/dialogs.tsx';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { PushForm, type PushFormProps } from './push-form.tsx';
import { SpeechForm, speechBlockedUntil } from './speech-form.tsx';
import { useUpdates } from './use-updates.ts';

/** The operator's own tour: the only game type whose texts are spoken anew from here. */
const speakingType = 'XMiW5doSPpXych8ZH';

/** Each of these modes begins with a warning and ends at once. */
function useMode(warning: string, isOnAtFirst = false): [isOn: boolean, toggle: () => Promise<void>] {
  const [isOn, setOn] = useState(isOnAtFirst);
  const toggle = async () => setOn(!isOn && (await isSure(warning, i18n.__('admin_push_confirm'))));
  return [isOn, toggle];
}

interface PushPageProps {
  gameType: GameType;
  /** Asks anew what can be passed on. */
  reload(): void;
}

const PushPage = observer(({ gameType, reload }: PushPageProps) => {
  const { _id: gameTypeId, gameTypeName: names, gameTypePushToAll, genericProperties } = gameType;
  const updates = useUpdates(gameTypeId);
  const [isAdvanced, toggleAdvanced] = useMode(i18n.__('admin_push_advanced_warning'), gameTypePushToAll);
  const [isSpeaking, toggleSpeaking] = useMode(i18n.__('admin_push_tts_warning'));
  const [isProcessing, setProcessing] = useState(false);
  const [jobId, setJobId] = useState<string | null>(null);
  const gameTypeName = names[i18n.getLanguage() ?? ''] || fieldTranslateByPriority(gameType, 'gameTypeName');

  const push: PushFormProps['push'] = (fields, locationIds, pushToGroups) => {
    setProcessing(true);
    pushGameElements(fields, locationIds, gameTypeId, null, pushToGroups).then(setJobId, failure => {
      setProcessing(false);
      void tellFailure(failure);
    });
  };
  const complete = useCallback(async () => {
    const text = isAdvanced ? undefined : i18n.__('admin_push_confirmation_own');
    await tell({ kind: 'success', title: i18n.__('admin_push_confirmation'), text });
    reload();
  }, [reload, isAdvanced]);

  // What isn't known yet would be left out without a word.
  const canSubmit = isSpeaking ? !speechBlockedUntil() : updates.isComplete && !!updates.locations?.length;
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
      {isSpeaking ? (
        <SpeechForm
          gameTypeName={gameTypeName}
          languages={genericProperties.gameTypeLanguages ?? []}
          locations={updates.speaking}
          isProcessing={isProcessing}
        />
      ) : (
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
          <AdminPushUpdatesProgressContainer currentJobId={jobId} completeCallback={complete} />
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
  return gameType && <PushPage key={`${_id} ${round}`} gameType={gameType} reload={reload} />;
});
