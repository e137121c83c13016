/*
 * Fills the pop-up of a map marker with the trigger's name, its description and at most one
 * button. The trigger's flags choose that button: it either opens the trigger's assignment page
 * again, or closes the pop-up and starts the trigger for the team.
 */
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { goTo } from '#ui/navigation.ts';
import { anyText, ownText } from '#ui/own-text.ts';
import { usePlay } from '../play/play.ts';
import { keyOf, type MapTriggerRecord } from './map-triggers.ts';
import { start } from './operations.ts';

/** The pop-up of a trigger's marker, with the button that fires it from afar. */
export const TriggerPopup = observer(({ trigger, close }: { trigger: MapTriggerRecord; close(): void }) => {
  const { team, theme } = usePlay();
  const { eventName, eventDescription, hasSticky, eventManualTriggerAllowed } = trigger;
  const _eventId = keyOf(trigger);
  const readAgain = () =>
    goTo('play.assignments_new.item_new', { _id: team.groupId, _eventId }, { sticky: true, skipAnimation: true });
  // The pop-up closes first, without waiting for the start; the outcome of `start` isn't looked at
  // here.
  const startHere = () => {
    close();
    void start(team, _eventId);
  };
  // `hasSticky` wins when both flags are set. With neither of them `action` is falsy, and the
  // pop-up has no button.
  const action = hasSticky
    ? { text: i18n.__('player_map_popup_sticky'), run: readAgain }
    : eventManualTriggerAllowed && { text: i18n.__('player_map_popup_trigger'), run: startHere };
  return (
    // The style library gives this one as a text.
    <div className="markerPopup" ref={box => box?.setAttribute('style', themeProvider.mapPopupBackground(theme))}>
      <h2 style={themeProvider.heading(theme)}>{anyText(eventName)}</h2>
      <p style={themeProvider.generalText(theme)}>{ownText(eventDescription)}</p>
      {action && (
        <button type="button" className="mapStickyBtn" style={themeProvider.mapPopupButton(theme)} onClick={action.run}>
          {action.text}
        </button>
      )}
    </div>
  );
});
