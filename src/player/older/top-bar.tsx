import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { Icon } from '#ui/icon.tsx';
import { anyText } from '#ui/own-text.ts';
import type { OlderTheme } from '../game-theme.ts';
import { usePlay } from '../play/play.ts';

/** The name of the team; or the logos of the game and its group, where the theme wants them. */
export const TopBar = observer(({ theme }: { theme: OlderTheme }) => {
  const { group, team, logoUrl } = usePlay();
  const [last, first = last] = [logoUrl].flat();
  // A team that was made by itself has no name to be read.
  const name = group.groupIsInstant ? anyText(group.game.gameName) : team.teamName;
  return (
    <header className={`topBar ${inColours(theme, 'topBar', 'textTopBar')}`}>
      {theme.topBarStyle === '2' && first ? (
        <>
          <img src={first} alt={name} />
          {last !== first && <img src={last} alt="" />}
        </>
      ) : (
        <strong>
          <Icon name="people" />
          <span>{name}</span>
        </strong>
      )}
    </header>
  );
});
