import { Alert, Stack } from '@mantine/core';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { Groups } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { ActionPanels } from '../actions/action-panels.tsx';
import { gameEditModeForGroup } from '../actions/editing-level.ts';
import { openTrigger } from './edited-game.ts';
import { groupCaption } from './game-day.ts';
import { TriggerTexts } from './trigger-texts.tsx';

/** Says whose game is being changed, the Location's or a group's: an easy thing to get wrong. */
const Level = observer(({ location }: { location: Location }) => {
  const group = Groups.live.findOne(clientState.get(gameEditModeForGroup));
  return (
    <Alert color="yellow" icon={<TriangleAlert aria-hidden />}>
      {i18n.__(group ? 'admin_rollout_edit_mode_group' : 'admin_rollout_edit_mode_location')}
      <br />
      <strong>{group ? groupCaption(group) : fieldTranslateByPriority(location, 'gameName')}</strong>
    </Alert>
  );
});

/** The open trigger's texts and actions, as the Location has them, or the group whose game is edited. */
export const AdminGameEditActions = observer(({ location }: { location: Location }) => {
  const [showsTexts, setShowsTexts] = useState(false);
  const trigger = openTrigger();
  const level = clientState.get(gameEditModeForGroup);
  return (
    <Stack>
      {trigger && trigger.eventType !== 'login' && (
        <TriggerTexts
          key={`texts ${level} ${trigger._id}`}
          trigger={trigger}
          isOpen={showsTexts}
          toggle={() => setShowsTexts(!showsTexts)}
        />
      )}
      <Level location={location} />
      {trigger && <ActionPanels key={`actions ${level} ${trigger._id}`} trigger={trigger} />}
    </Stack>
  );
});
