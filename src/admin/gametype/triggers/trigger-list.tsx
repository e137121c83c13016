import { Badge, Center, Group } from '@mantine/core';
import Clock from 'lucide-react/icons/clock';
import House from 'lucide-react/icons/house';
import { observer } from 'mobx-react-lite';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { Icons } from '#model/office/icons.ts';
import { clientState } from '#platform/client/page.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { SolidIcon } from '#ui/solid-icon.tsx';
import { activeAction, activeEvent } from '../editor-state.ts';
import { ListedName } from '../listed-name.tsx';
import type { PartProps } from '../parts.ts';
import { triggersOf, updateSorting } from './save-trigger.ts';
import { AdminAddEvent } from './trigger-form.tsx';

const nameOf = (trigger: Trigger) =>
  trigger.eventType === 'login'
    ? i18n.__('admin_gametype_triggers_login')
    : fieldTranslateByPriority(trigger, 'eventName');

const TriggerIcon = ({ trigger: { eventType, genericProperties } }: { trigger: Trigger }) => {
  const { eventIconId, eventFaIcon } = genericProperties;
  const url = Icons.live.findOne(eventIconId)?.url;
  return (
    <Center component="span" w={25} style={{ flex: 'none' }}>
      {url ? <img src={url} alt="" width="25" /> : eventFaIcon && <SolidIcon name={eventFaIcon} />}
      {eventType === 'login' && <House size={18} aria-hidden />}
    </Center>
  );
};

/** What can't be seen from the icon. */
const KindBadge = ({ trigger: { eventType, genericProperties } }: { trigger: Trigger }) => {
  if (eventType === 'timer') {
    const isSeconds = genericProperties.eventTimerUnits === 'seconds';
    return (
      <Badge variant="light" color="gray" tt="none" leftSection={<Clock size={12} aria-hidden />}>
        {genericProperties.eventTimerTimeout}{' '}
        {i18n.__(isSeconds ? 'gameleader_events_seconds_abbrevation' : 'gameleader_events_minutes_abbrevation')}
      </Badge>
    );
  }
  if (eventType !== 'blank' && eventType !== 'manual') return null;
  return (
    <Badge variant="light" color="gray" tt="none" title={i18n.__(`admin_gametype_triggers_${eventType}_explanation`)}>
      {i18n.__(`admin_gametype_triggers_${eventType}`)}
    </Badge>
  );
};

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
export const AdminEventOverview = observer(({ gameType }: PartProps) => {
  const triggers = triggersOf(gameType._id);
  const tied = new Set(triggers.map(({ genericProperties }) => genericProperties.blankEventUponPlacement));
  const open = (triggerId: string | undefined) => {
    clientState.set(activeAction, undefined);
    clientState.set(activeEvent, triggerId);
  };
  return (
    <SortablePanels
      items={triggers}
      nameOf={nameOf}
      isTied={({ _id }) => tied.has(_id)}
      head={trigger => <Head trigger={trigger} />}
      panel={trigger => <AdminAddEvent gameType={gameType} trigger={trigger} />}
      opened={clientState.get(activeEvent)}
      onOpen={open}
      onSort={userHasWritePermission(gameType) ? updateSorting : undefined}
    />
  );
});
