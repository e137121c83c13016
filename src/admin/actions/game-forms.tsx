import { Alert, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Action, ActionKind, ActionSettings } from '#model/content/actions.ts';
import { featureFlag } from '#ui/rights.ts';
import { useActionEditor } from './action-editor.ts';
import { counts } from './action-values.ts';
import { getActions, getPreviousActionByCurrentId } from './editing-level.ts';
import { Caption, Choice, Flag, TypedField } from './fields.tsx';
import { AppliesTo } from './trigger-forms.tsx';

interface EndMode {
  /** The state of the GPS triggers after the end. */
  state: readonly TextKey[];
  /** A warning for authors. */
  note?: TextKey;
}

const endModes: Record<NonNullable<ActionSettings['endGameMode']>, EndMode> = {
  default: { state: ['admin_invisible', 'admin_inactive'] },
  inactive: { state: ['admin_inactive'], note: 'admin_stopgame_mode_inactive_info' },
  invisible: { state: ['admin_invisible'], note: 'admin_stopgame_mode_invisible_info' },
  nochange: { state: ['admin_visible', 'admin_active'], note: 'admin_stopgame_mode_nochange_info' },
};

const StopGame = observer(() => {
  const { form } = useActionEditor();
  const { state, note } = endModes[form.values.endGameMode ?? 'default'];
  return (
    <>
      <Choice
        name="endGameMode"
        label="admin_stopgame_mode_label"
        required
        options={[
          ['default', 'admin_stopgame_mode_default'],
          ['inactive', 'admin_stopgame_mode_inactive'],
          ['invisible', 'admin_stopgame_mode_invisible'],
          ['nochange', 'admin_stopgame_mode_nochange'],
        ]}
      />
      <Alert color="gray">
        {i18n.__('admin_stopgame_teaser', { mode: state.map(key => i18n.__(key)).join(' & ') })}
        {note && (
          <Text fz="sm" fw={600}>
            {i18n.__(note)}
          </Text>
        )}
      </Alert>
      <Caption text="admin_stopgame_additional" />
      <Flag name="stopTimers" label="admin_stopgame_stopalltimers" />
      <Flag name="clearInbox" label="admin_stopgame_clearinbox" />
      {counts('setManualTriggerAllowed', form.values) && (
        <Flag name="setManualTriggerAllowed" label="admin_stopgame_maketriggerable" />
      )}
      <AppliesTo />
    </>
  );
});

/** Whether an action has media that the next one can pass on. */
function hasMedia({ actionType, genericProperties: { image, images, sound } }: Action): boolean {
  return (
    ['askphoto', 'askvideo'].includes(actionType) || [image, images, sound].some(one => one && Object.keys(one).length)
  );
}

const mediaExample = encodeURIComponent('https://example.com/photo.jpg');

const Webhook = observer(() => {
  const { action, trigger } = useActionEditor();
  // A new action will stand at the end of the chain.
  const previous = action ? getPreviousActionByCurrentId(action) : getActions(trigger?._id).at(-1);
  const sent = (label: TextKey, parameter: string) => () => `${i18n.__(label)} (?${parameter})`;
  return (
    <>
      <TypedField
        name="callWebhookUrl"
        label="admin_url"
        required
        pattern="HTTPS"
        error="admin_link_HTTPS_error_text"
      />
      <Caption text="admin_parameters" />
      <Flag name="sendGroupId" label={sent('admin_send_groupid', 'groupId=')} />
      <Flag name="sendTeamId" label={sent('admin_send_teamid', 'teamId=')} />
      <Flag name="sendTeamName" label={sent('admin_send_teamname', 'teamName=')} />
      <Flag name="sendActionId" label={sent('admin_send_actionid', `actionId=${action?._id ?? ''}`)} />
      {featureFlag('webhookMedia') && previous && hasMedia(previous) && (
        <Flag name="sendMediaUrl" label={sent('admin_send_mediaurl', `mediaUrl=${mediaExample}`)} />
      )}
    </>
  );
});

export const gameForms = {
  stopgame: <StopGame />,
  callwebhook: <Webhook />,
} satisfies Partial<Record<ActionKind, ReactNode>>;
