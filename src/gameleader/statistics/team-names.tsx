import Eye from 'lucide-react/icons/eye';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useConsole } from '../console.ts';

const NameList = observer(({ names }: { names: readonly string[] }) => (
  <ul>
    {names.map((name, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a team may have answered twice.
      <li key={i}>{name}</li>
    ))}
  </ul>
));

/** The name of the one team, or how many they are, with their names a tap away. */
export const TeamNames = observer(({ teamIds }: { teamIds: readonly string[] }) => {
  const { teams } = useConsole();
  const names = teamIds.map(id => teams.find(({ _id }) => _id === id)?.teamName ?? '');
  if (names.length === 1) return names[0];
  return (
    <span className="team-names">
      {names.length} {fixed.teams}
      <SignButton
        sign={Eye}
        label={i18n.__('gameleader_stats_team')}
        onClick={() => void tell({ title: fixed.teamsTitle, text: <NameList names={names} /> })}
      />
    </span>
  );
});
