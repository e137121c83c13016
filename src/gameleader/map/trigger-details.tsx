import CircleX from 'lucide-react/icons/circle-x';
import Eye from 'lucide-react/icons/eye';
import EyeOff from 'lucide-react/icons/eye-off';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { parseMarkdown, withoutMarks } from '#core/inline-marks.ts';
import { trimString } from '#core/texts.ts';
import type { Texts } from '#model/content/texts.ts';
import { Icons } from '#model/office/icons.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { anyText } from '#ui/own-text.ts';
import { useConsole } from '../console.ts';
import { fire, isFiring } from '../triggers/fire.ts';
import { askFirst } from '../ui/ask-first.ts';
import { MapPanel } from './map-panel.tsx';

/** A trigger on the map, in the state that it has for the chosen team. */
export interface MapEvent {
  _id: string;
  eventIconId?: string;
  eventName?: Texts;
  eventDescription?: Texts;
  eventActive?: boolean;
  eventVisible?: boolean;
}

/** The team that was chosen on the map. */
export interface SelectedTeam {
  id: string;
  name: string;
}

const longestName = 10;
const longestDescription = 15;

interface EventDetailsProps {
  event: MapEvent;
  selectedTeam: SelectedTeam;
  closeCallback(): void;
}

/** The bar of the trigger that was touched on the map, with a button that fires it for the chosen team. */
export const EventDetails = observer(({ event, selectedTeam: team, closeCallback }: EventDetailsProps) => {
  const { groupId } = useConsole();
  const name = anyText(event.eventName);
  const marked = anyText(event.eventDescription);
  const description = withoutMarks(marked);
  const isVisible = !!event.eventVisible;
  const hasLongName = name.length > longestName;
  const showAll = () => void tell({ title: name, text: parseMarkdown(marked) });

  async function confirm(): Promise<void> {
    const names = { team: team.name, trigger: name };
    const question = i18n.markup('gameleader_events_confirm_description', names);
    if (!(await askFirst(`${question} ${i18n.markup('gameleader_map_fire_event_context', names)}` as Marked))) return;
    fire({ groupId, triggerId: event._id, triggerName: name, team });
    closeCallback();
  }

  const Sign = isVisible ? Eye : EyeOff;
  return (
    <MapPanel
      icon={Icons.live.findOne(event.eventIconId)?.url}
      visibility={
        <>
          <Sign size={22} aria-hidden />
          <span>{i18n.__(isVisible ? 'event_visibility_visible' : 'event_visibility_invisible')}</span>
        </>
      }
      buttons={
        <>
          {event.eventActive && (
            <button
              type="button"
              className="pill action"
              disabled={isFiring(groupId, event._id, team.id)}
              onClick={() => void confirm()}
            >
              {i18n.__('gameleader_map_fire_event')}
            </button>
          )}
          <button type="button" className="pill" aria-label={i18n.__('close')} onClick={closeCallback}>
            <CircleX size={22} aria-hidden />
          </button>
        </>
      }
    >
      <b>{trimString(name, longestName, true)}</b>{' '}
      {hasLongName && (
        <button type="button" className="pill" onClick={showAll}>
          ...
        </button>
      )}
      <br />
      {trimString(description, longestDescription, true)}{' '}
      {description.length > longestDescription && (
        <button type="button" className={hasLongName ? undefined : 'pill'} onClick={showAll}>
          ...
        </button>
      )}
    </MapPanel>
  );
});
