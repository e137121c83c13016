import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { Group } from '#model/places/groups.ts';
import { useLeavingGroup } from './leaving.tsx';
import { SignButton } from './sign-button.tsx';

/** Leaves the game on this phone, after a question; a phone that has a team leaves that, too. */
export const Logout = observer(({ group, style }: { group: Group; style?: CSSProperties }) => {
  const { logOut, choice } = useLeavingGroup(group);
  return (
    <>
      <SignButton
        icon="leave"
        label={i18n.__('player_menu_logout_linktext')}
        className="logout"
        style={style}
        onClick={logOut}
      />
      {choice}
    </>
  );
});
