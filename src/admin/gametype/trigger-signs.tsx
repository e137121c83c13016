import { Badge, Center } from '@mantine/core';
import Clock from 'lucide-react/icons/clock';
import House from 'lucide-react/icons/house';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { Icons } from '#model/office/icons.ts';
import { fieldTranslate, fieldTranslateByPriority } from '#ui/field-texts.ts';
import { SolidIcon } from '#ui/solid-icon.tsx';

export const triggerName = (trigger: Trigger): string =>
  trigger.eventType === 'login'
    ? i18n.__('admin_gametype_triggers_login')
    : fieldTranslate(trigger, 'eventName') || fieldTranslateByPriority(trigger, 'eventName');

export const TriggerIcon = observer(({ trigger: { eventType, genericProperties } }: { trigger: Trigger }) => {
  const { eventIconId, eventFaIcon } = genericProperties;
  const url = Icons.live.findOne(eventIconId)?.url;
  return (
    <Center component="span" w={25} style={{ flex: 'none' }}>
      {url ? <img src={url} alt="" width="25" /> : eventFaIcon && <SolidIcon name={eventFaIcon} />}
      {eventType === 'login' && <House size={18} aria-hidden />}
    </Center>
  );
});

/** Names the kind of a trigger, where its icon doesn't tell. */
export const KindBadge = observer(({ trigger: { eventType, genericProperties } }: { trigger: Trigger }) => {
  if (eventType === 'timer') {
    const isSeconds = genericProperties.eventTimerUnits === 'seconds';
    return (
      <Badge variant="light" color="gray" tt="none" flex="none" leftSection={<Clock size={12} aria-hidden />}>
        {genericProperties.eventTimerTimeout}{' '}
        {i18n.__(isSeconds ? 'gameleader_events_seconds_abbrevation' : 'gameleader_events_minutes_abbrevation')}
      </Badge>
    );
  }
  if (eventType !== 'blank' && eventType !== 'manual') return null;
  return (
    <Badge
      variant="light"
      color="gray"
      tt="none"
      flex="none"
      title={i18n.__(`admin_gametype_triggers_${eventType}_explanation`)}
    >
      {i18n.__(`admin_gametype_triggers_${eventType}`)}
    </Badge>
  );
});
