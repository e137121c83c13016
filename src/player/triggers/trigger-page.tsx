/*
 * Shows a button for each trigger that players may start themselves, or a sentence when there are
 * none. The page sorts the triggers and derives from each one's active state and time-out whether
 * its button is disabled and carries a countdown. A press passes through the check for the leading
 * phone and a confirmation before the trigger is started. The page asks useNow for the time while
 * some trigger is about to change, so that the buttons follow.
 */
import './trigger-page.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { byPlace } from '#model/content/by-place.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { Icons } from '#model/office/icons.ts';
import { Icon } from '#ui/icon.tsx';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { goTo } from '#ui/navigation.ts';
import { anyText, ownText } from '#ui/own-text.ts';
import { SolidIcon } from '#ui/solid-icon.tsx';
import { useNow } from '#ui/use-now.ts';
import { isChanging, looksInactive } from '../map/map-triggers.ts';
import { start } from '../map/operations.ts';
import { buttonTriggers } from '../play/open-things.ts';
import { usePlay } from '../play/play.ts';
import { UserTriggerTimer } from '../timers/trigger-countdown.tsx';
import { ask, inform } from '../ui/dialogs.tsx';
import { Page } from '../ui/page.tsx';

/**
 * Takes the first sign that exists: the picture of the stored icon, then the solid icon by its
 * name, then a bolt. An id whose icon isn't found, or has no url, falls through to the next.
 */
const Sign = observer(({ trigger: { genericProperties } }: { trigger: TriggerCopy }) => {
  const { eventIconId, eventFaIcon } = genericProperties;
  const url = Icons.live.findOne(eventIconId)?.url;
  if (url) return <img src={url} alt="" />;
  return eventFaIcon ? <SolidIcon name={eventFaIcon} /> : <Icon name="bolt" size="1.25em" />;
});

interface TriggerButtonProps {
  trigger: TriggerCopy;
  isDisabled: boolean;
  /** The trigger is about to become active, or inactive. */
  isChanging: boolean;
}

/**
 * While a change is due, a ring lies over the button. It shrinks for an active trigger and grows
 * for an inactive one: with 15 of 60 seconds left, it stands at 15 or at 45.
 */
const TriggerButton = observer(({ trigger, isDisabled, isChanging }: TriggerButtonProps) => {
  const { team, theme, userDevice } = usePlay();
  const { eventActive, eventActiveTimeout } = trigger.genericProperties;
  const name = anyText(trigger.eventName);

  const press = async () => {
    // Only the leading phone may start a trigger here. The others can press the button too, but
    // get an explanation and never reach the question.
    if (!userDevice.main) {
      const title = i18n.__('player_triggers_page_warning_main_caption');
      return inform(title, i18n.__('player_triggers_page_warning_main_text'));
    }
    const isConfirmed = await ask({
      title: name,
      text: parseMarkdown(ownText(trigger.eventDescription)),
      cancel: i18n.__('player_user_trigger_cancel'),
      confirm: i18n.__('player_user_trigger_confirm'),
    });
    // Without a confirmation nothing has happened yet: the player stays on this page and no
    // trigger is started.
    if (!isConfirmed) return;
    // The way back to the map doesn't wait for the start, which is sent off afterwards without
    // awaiting its result.
    goTo('play.home_new', { _id: team.groupId });
    void start(team, trigger._id, true);
  };

  return (
    <button type="button" className="triggerButton" disabled={isDisabled} onClick={press}>
      <span className="tile" style={themeProvider.mapButton(theme)}>
        <Sign trigger={trigger} />
      </span>
      <span className="name">{name}</span>
      {isChanging && eventActiveTimeout && (
        <span className="ring">
          <UserTriggerTimer
            endTimeUTC={eventActiveTimeout.timestamp}
            duration={eventActiveTimeout.duration}
            reverse={!eventActive}
            theme={theme}
          />
        </span>
      )}
    </button>
  );
});

/**
 * Brings a trigger's properties under the names that looksInactive and isChanging read, so both
 * judge the same state.
 */
const stateOf = ({ genericProperties: { eventActive, eventActiveTimeout } }: TriggerCopy) => ({
  active: eventActive,
  activeTimeout: eventActiveTimeout,
});

/** The triggers that players start themselves, by a button each. */
export default observer(function TriggerPage() {
  const triggers = buttonTriggers(usePlay().team).sort(byPlace);
  // A button changes in the second in which its trigger's time-out ends.
  useNow(triggers.some(trigger => isChanging(stateOf(trigger))));
  return (
    <Page title={fixed.triggers}>
      {triggers.length > 0 ? (
        <ul className="triggerButtons">
          <EachIfDrawable>
            {triggers.map(trigger => (
              <li key={trigger._id}>
                <TriggerButton
                  trigger={trigger}
                  isDisabled={looksInactive(stateOf(trigger))}
                  isChanging={isChanging(stateOf(trigger))}
                />
              </li>
            ))}
          </EachIfDrawable>
        </ul>
      ) : (
        <p>{i18n.__('player_user_trigger_empty')}</p>
      )}
    </Page>
  );
});
