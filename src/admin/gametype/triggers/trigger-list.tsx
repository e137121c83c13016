import { Group } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { Quiet } from '#admin/ui/quiet.tsx';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { activeAction, activeEvent } from '../editor-state.ts';
import { ListedName } from '../listed-name.tsx';
import { KindBadge, TriggerIcon, triggerName } from '../trigger-signs.tsx';
import { triggerOfDraft, triggersOf, updateSorting } from './save-trigger.ts';
import { AdminAddEvent } from './trigger-form.tsx';

const Head = observer(({ trigger }: { trigger: Trigger }) => (
  <Group gap="xs" wrap="nowrap">
    <TriggerIcon trigger={trigger} />
    {trigger.eventType === 'login' ? (
      i18n.__('admin_gametype_triggers_login')
    ) : (
      <>
        <ListedName record={trigger} field="eventName" />
        <KindBadge trigger={trigger} />
      </>
    )}
  </Group>
));

/** The triggers of a game type, to be opened one at a time and put in order. The open one's actions show beside it. */
export const AdminEventOverview = observer(({ gameType }: { gameType: GameType }) => {
  const triggers = triggersOf(gameType._id);
  const tied = new Set(triggers.map(({ genericProperties }) => genericProperties.blankEventUponPlacement));
  const open = (triggerId: string | undefined) => {
    clientState.set(activeAction, undefined);
    clientState.set(activeEvent, triggerId);
  };
  if (!triggers.length) {
    return <Quiet>{i18n.__('admin_gametype_triggers_none')}</Quiet>;
  }
  return (
    <SortablePanels
      items={triggers}
      nameOf={triggerName}
      isTied={({ _id }) => tied.has(_id)}
      head={trigger => <Head trigger={trigger} />}
      panel={trigger => <AdminAddEvent gameType={gameType} trigger={trigger} />}
      leadsTo={({ _id }, about) => triggerOfDraft(about)?._id === _id}
      opened={clientState.get(activeEvent)}
      onOpen={open}
      onSort={userHasWritePermission(gameType) ? updateSorting : undefined}
    />
  );
});
