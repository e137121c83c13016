/*
 * Shows the contact data and codes of one team, and lets the game leader hand the leading role to
 * another of its phones. The facts come from the team itself, while the phones to choose from come
 * through a subscription to the team's devices. The switch dialog opens from a button that exists
 * only while the team has a main device, and it asks its questions through the shared dialogs as
 * warnings.
 */
import { Button } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { Devices } from '#model/play/devices.ts';
import type { Team } from '#model/play/teams.ts';
import { published } from '#model/published.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { MainSwitch } from '#ui/main-switch.tsx';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';

/**
 * Maps a language code to the name of its picture: 'en' leads to uk-en.png. A language not listed
 * here shows no flag.
 */
const flags: Readonly<Record<string, string>> = { nl: 'nl', en: 'uk-en', de: 'de', fr: 'fr' };

/** The facts about a team; missing ones are left out. */
function detailsOf({ teamPlayerCount, teamPIN, teamAccessCode, fields, currentMain: main }: Team) {
  // Without a main device its value is undefined and the row goes; a main device without a player
  // name shows the text for none instead.
  const details: [TextKey, string | number | undefined][] = [
    ['gameleader_scores_player_count', teamPlayerCount],
    ['teamcreate_pin_caption', teamPIN],
    ['gameleader_settings_batch_team_access_code', teamAccessCode],
    ['gameleader_team_email', fields?.email],
    ['gameleader_team_phone', fields?.phone],
    [
      'gameleader_team_main',
      main && (main.playerName ? `${main.playerName} - ${main.deviceName}` : i18n.__('player_settings_none')),
    ],
  ];
  // Drops each falsy value: undefined, an empty text, and also a player count of 0.
  return details.filter(([, value]) => value);
}

/** The contact data, PIN and code of a team, and which of its phones leads. */
export const TeamDetails = observer(({ team }: { team: Team }) => {
  const { group, theme } = useConsole();
  const [isSwitching, setSwitching] = useState(false);
  const { _id: teamId, currentMain: main, teamLanguage = '' } = team;
  // In a group with one language this is false, since a flag would tell nothing; false and
  // undefined both render nothing.
  const flag = group.groupLanguages.length > 1 && flags[teamLanguage];
  useSubscriptions([published.Devices({ teams: teamId })]);
  // Leaves out devices without an id and the one that leads now, so the dialog offers only real
  // changes. Without a main device, all with an id remain.
  const others = Devices.live.find({ teamId }).filter(({ deviceId }) => deviceId && deviceId !== main?.deviceId);
  return (
    <ItemCard component="section">
      {flag && <img className="flag" src={`/images/flag-icons/${flag}.png`} alt={teamLanguage} />}
      <dl className="team-details">
        {detailsOf(team).map(([caption, value]) => (
          <div key={caption}>
            <dt>{i18n.__(caption)}: </dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {main && (
        <Button
          className={inColours(theme, 'buttonSecondary', 'textButtonSecondary')}
          onClick={() => setSwitching(true)}
        >
          {i18n.__('gameleader_team_main_switch')}
        </Button>
      )}
      {isSwitching && (
        <MainSwitch
          teamId={teamId}
          devices={others}
          mainId={main?.deviceId}
          currentMain={main?.deviceId && (main.playerName || main.deviceName || main.deviceId)}
          close={() => setSwitching(false)}
          ask={question => ask({ kind: 'warning', ...question })}
        />
      )}
    </ItemCard>
  );
});
