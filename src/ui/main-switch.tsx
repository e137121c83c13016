import '#core/styles/primary-button.css';
import './main-switch.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useId, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { removeMain as RemoveMain, switchMain as SwitchMain } from '#model/play/device-operations.ts';
import type { Device } from '#model/play/devices.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { remote } from '#platform/client/remote.ts';
import { Icon } from './icon.tsx';

const switchMain = remote<typeof SwitchMain>('switchMain');
const removeMain = remote<typeof RemoveMain>('removeMain');

interface MainSwitchProps {
  teamId: string;
  /** The phones that may take over. */
  devices: readonly Device[];
  /** The device id of the present main device. */
  mainId: string | undefined;
  close(): void;
  theme?: PlayerTheme;
  /** The player on the present main device, if there is one. Game leaders name it: they may also take its lead away. */
  currentMain?: string;
  /** The question of the interface around it; only true means yes. */
  ask(question: { title: string; text: string; cancel: string; confirm: string }): Promise<boolean>;
}

// The outcome shows in the team: somebody else may have been faster.
const inPassing = (call: Promise<unknown>) => void call.catch(error => console.warn(error));

const nameOf = ({ playerName, deviceName, deviceId }: Device) => playerName || deviceName || deviceId;

/** Hands a team's lead to another of its phones. */
export const MainSwitch = observer(({ teamId, devices, mainId, close, theme, currentMain, ask }: MainSwitchProps) => {
  const titleId = useId();
  const look = (style: typeof themeProvider.spinner) => (theme ? style(theme) : undefined);
  const closeButton = useRef<HTMLButtonElement>(null);
  const present = useRef(close);
  present.current = close;
  useEffect(() => {
    closeButton.current?.focus();
    return closeOnBack(() => present.current());
  }, []);

  const confirmed = (text: string) =>
    ask({
      title: i18n.__('player_logout_confirm_caption'),
      text,
      cancel: i18n.__('player_logout_confirm_cancel'),
      confirm: i18n.__('player_main_switch_confirm'),
    });
  const handTo = async (device: Device) => {
    const name = nameOf(device);
    const isSure = await confirmed(
      currentMain === undefined
        ? i18n.__('player_main_switch_warning', { name })
        : i18n.__('gameleader_team_main_switch_warning_host', { name, current: currentMain }),
    );
    if (!isSure) return;
    inPassing(switchMain(teamId, mainId, device));
    close();
  };
  const remove = async (current: string) => {
    if (!(await confirmed(i18n.__('gameleader_team_main_remove_warning_host', { current })))) return;
    inPassing(removeMain(teamId));
    close();
  };

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button and the escape key do the same. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the button and the escape key do the same. */}
      <div className="besideMainSwitch" onClick={close} />
      <section
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        className="mainSwitch"
        style={look(themeProvider.spinner)}
        onKeyDown={({ key }) => key === 'Escape' && close()}
      >
        <h2 id={titleId}>{i18n.__('player_settings_switch_main')}</h2>
        <button ref={closeButton} type="button" className="cancelButton" onClick={close}>
          <Icon name="close" size={24} label={i18n.__('close')} />
        </button>
        {devices.length === 0 && <p>{i18n.__('player_main_switch_no_players')}</p>}
        {devices.map(device => (
          <button
            key={device.deviceId}
            type="button"
            className="primaryButton deviceButton"
            style={look(themeProvider.secondaryButton)}
            onClick={() => handTo(device)}
          >
            <span>
              {([device.playerName, device.deviceName].filter(Boolean).join(' - ') || device.deviceId) +
                (device.loggedOut ? ` (${i18n.__('player_main_switch_logged_out')})` : '')}
            </span>
          </button>
        ))}
        {currentMain !== undefined && (
          <button
            type="button"
            className="primaryButton deviceButton bottom"
            style={look(themeProvider.tertiaryButton)}
            onClick={() => remove(currentMain)}
          >
            {i18n.__('player_main_switch_remove_main')}
          </button>
        )}
      </section>
    </>
  );
});
