/*
 * Lets players join a friend's game by a typed code or open a new one. Both ways hand a promise to
 * the caller's follow, which tracks the waiting and shows a refusal. Opening a game first looks
 * for a location in the public settings; if they settle none, the server's list is fetched and
 * Locations takes the place of the form until the player goes back.
 */
import { observer } from 'mobx-react-lite';
import { type FormEvent, useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { getLobbyLocationData as GetLobbyLocationData } from '#model/places/code-login.ts';
import { remote } from '#platform/client/remote.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { Button } from '../ui/button.tsx';
import { MessageLine } from '../ui/message-line.tsx';
import { TextField } from '../ui/text-field.tsx';
import { type LoginForm, OtherWay } from './login-forms.tsx';
import { createLobbyAndLogin, loginToLobby } from './ways-in.ts';

const getLobbyLocationData = remote<typeof GetLobbyLocationData>('getLobbyLocationData');

/**
 * One entry of the list that the server call resolves to.
 */
type LobbyLocation = Awaited<ReturnType<typeof getLobbyLocationData>>[number];

/** The languages in which a game's name is looked for where the screen's own has none. */
const otherLanguages = ['nl', 'en', 'de', 'fr'];

interface LocationsProps extends LoginForm {
  locations: readonly LobbyLocation[];
  onBack(): void;
}

const Locations = observer(({ locations, message, processing, follow, onBack }: LocationsProps) => {
  // The first language with a non-empty name wins: on a French screen, a game named just in German
  // and English shows the English name, as 'en' comes before 'de'.
  const languages = [i18n.getLanguage() ?? '', ...otherLanguages];
  return (
    <div className="loginForm">
      <MessageLine>{message}</MessageLine>
      {locations.length === 0 && <p>{i18n.__('login_lobby_none')}</p>}
      {locations.map(({ _id, gameName, icon }) => (
        <Button
          key={_id}
          kind="link"
          className="lobbyLocation"
          disabled={processing}
          onClick={() => follow(createLobbyAndLogin(_id))}
        >
          {icon.url && <img src={icon.url} alt="" />}
          {languages.map(language => gameName[language]).find(Boolean)}
        </Button>
      ))}
      <Button kind="tertiary" onClick={onBack}>
        {i18n.__('back_linktext')}
      </Button>
    </div>
  );
});

interface LobbyEntranceProps extends LoginForm {
  /** The player has just left another game for a new one. */
  isStartingAnew: boolean;
  onRegularLogin(): void;
}

/** The form that joins a game by the code that friends passed on, or opens a new one. */
export const LobbyEntrance = observer(({ isStartingAnew, onRegularLogin, ...form }: LobbyEntranceProps) => {
  const { message, processing, follow } = form;
  const [lobbyCode, setLobbyCode] = useState('');
  const [locations, setLocations] = useState<readonly LobbyLocation[]>();

  const join = (event: FormEvent) => {
    event.preventDefault();
    // The code goes on as typed; an empty one is not stopped here.
    follow(loginToLobby(lobbyCode));
  };
  const create = () => {
    const { locationId, locations: offered = [] } = publicSettings().lobbyData ?? {};
    const [first, ...others] = offered;
    // A single offered location is taken by its id, while none or several fall back to locationId.
    // With two offered and no locationId, nothing is chosen and the server's list is asked for.
    const chosen = others.length || !first ? locationId : first.id;
    // Fetching the list also runs through follow, so the page shows that it is busy. Both outcomes
    // end as undefined, which counts as no refusal; after a failed call the form stays as it was.
    if (chosen) follow(createLobbyAndLogin(chosen));
    else
      follow(
        getLobbyLocationData()
          .then(setLocations, () => undefined)
          .then(() => undefined),
      );
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the wish counts once.
  useEffect(() => {
    // The page above clears the flag in its own effect. Effects of children run first, so a form
    // mounted together with the flag still sees it; the later change to false opens nothing.
    if (isStartingAnew) create();
  }, [isStartingAnew]);

  // An empty list is truthy too, so it opens Locations with its text for no games. The typed code
  // lives in this component and is still there after going back.
  if (locations) return <Locations {...form} locations={locations} onBack={() => setLocations(undefined)} />;
  return (
    <>
      <form className="loginForm" onSubmit={join}>
        <MessageLine>{message}</MessageLine>
        <TextField
          label={i18n.__('login_lobby_heading')}
          placeholder={i18n.__('login_lobby_code')}
          maxLength={5}
          autoComplete="off"
          autoCapitalize="characters"
          spellCheck={false}
          value={lobbyCode}
          onChange={event => setLobbyCode(event.currentTarget.value)}
        />
        <Button type="submit" disabled={processing}>
          {i18n.__('login_lobby_enter')}
        </Button>
      </form>
      <Button kind="secondary" disabled={processing} onClick={create}>
        {i18n.__('login_lobby_create')}
      </Button>
      <OtherWay onClick={onRegularLogin}>{i18n.__('login_lobby_other_ways')}</OtherWay>
    </>
  );
});
