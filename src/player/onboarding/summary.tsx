/*
 * Lists a new team's answers for a last check before the team is made. The answers come in as
 * props and are not edited here: a tap passes the row's page name to `goTo`, and the caller leads
 * there. Making the team goes through `createTeam`, which is reached only once the terms are
 * ticked. The tick and the short message are the page's own state.
 */
import { observer } from 'mobx-react-lite';
import { useId, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { DeviceRecord } from '#model/play/devices.ts';
import { Button } from '../ui/button.tsx';
import { MessageLine, useShortMessage } from '../ui/message-line.tsx';
import { openServerPage } from '../ui/server-page.ts';
import { useTheme } from '../ui/theme.ts';
import { useWording } from '../ui/wording.ts';
import type { NewTeam } from './onboarding.ts';
import type { PageName } from './page-lists.ts';

interface SummaryProps {
  individual: boolean;
  deviceInfo: DeviceRecord;
  mainMode: boolean;
  team: NewTeam;
  /** A team is being made. */
  disabled: boolean;
  /**
   * Blocks the button just as `disabled` does, but also shows a notice. The notice is held back
   * while `disabled` is set, so it can't appear in the middle of making a team.
   */
  groupFull: boolean;
  createTeam(): void;
  goTo(page: PageName): void;
}

/**
 * `page` is both the target of the tap and the React key, so no two rows may share one.
 */
interface Row {
  page: PageName;
  caption: string;
  value?: string;
  isShown: boolean;
}

/** The page with all answers. A tap on one changes it. */
export const Summary = observer(({ individual, deviceInfo, mainMode, team, ...rest }: SummaryProps) => {
  const { disabled, groupFull, createTeam, goTo } = rest;
  const id = useId();
  const theme = useTheme();
  const word = useWording();
  // Starts unticked on each mount and isn't handed to `createTeam`. The button stays enabled
  // without it, so that a press can show the message about the terms.
  const [isAccepted, setAccepted] = useState(false);
  const [message, show] = useShortMessage();
  const { phone, email } = team.fields;

  // Contact rows depend on the answers, not on the group's settings: an empty or absent phone or
  // email has no row. For an individual player without main mode who gave only an email, the name,
  // PIN and email rows remain.
  const rows: Row[] = [
    {
      page: 'name',
      caption: individual ? word('new_player_name_caption') : word('new_player_teamname_caption'),
      value: team.teamName,
      isShown: true,
    },
    {
      page: 'device-info',
      caption: word('new_player_full_name_caption'),
      value: deviceInfo.playerName,
      isShown: mainMode,
    },
    {
      page: 'count',
      caption: word('teamcreate_playercount_caption'),
      value: team.teamPlayerCount,
      isShown: !individual,
    },
    { page: 'pincode', caption: i18n.__('teamcreate_pin_caption'), value: team.teamPIN, isShown: true },
    { page: 'phone', caption: i18n.__('teamcreate_fields_phone_caption'), value: phone, isShown: !!phone },
    { page: 'email', caption: i18n.__('teamcreate_fields_email_caption'), value: email, isShown: !!email },
  ];

  return (
    <div className="question summary">
      <h1 className="asked">{i18n.__('new_player_onboarding_summary_check')}</h1>
      <dl>
        {rows
          .filter(({ isShown }) => isShown)
          .map(({ page, caption, value }) => (
            <div key={page}>
              <dt style={themeProvider.subtitle(theme)}>{caption}</dt>
              <dd>
                <button
                  type="button"
                  style={themeProvider.inputField(theme)}
                  aria-label={`${caption}: ${value}`}
                  onClick={() => goTo(page)}
                >
                  {value}
                </button>
              </dd>
            </div>
          ))}
      </dl>
      <div className="terms">
        <input
          id={id}
          type="checkbox"
          aria-label={`${i18n.__('new_player_onboarding_accept_terms')} ${i18n.__('privacy')}`}
          checked={isAccepted}
          onChange={() => setAccepted(!isAccepted)}
        />
        <span>
          <label htmlFor={id}>{i18n.__('new_player_onboarding_accept_terms')}</label>{' '}
          <button type="button" className="textLink" onClick={() => openServerPage('privacy')}>
            {i18n.__('privacy')}
          </button>
        </span>
      </div>
      <MessageLine>{message}</MessageLine>
      {groupFull && !disabled && <p>{i18n.__(individual ? 'team_group_full_i' : 'team_group_full_t')}</p>}
      <Button
        disabled={disabled || groupFull}
        onClick={() => (isAccepted ? createTeam() : show(() => i18n.__('teamcreate_not_accepted_terms')))}
      >
        {i18n.__('continue')}
      </Button>
    </div>
  );
});
