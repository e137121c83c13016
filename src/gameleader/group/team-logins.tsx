import { Button } from '@mantine/core';
import Download from 'lucide-react/icons/download';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { createTeamsExcel } from '#ui/teams-spreadsheet.ts';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';

/** The PINs and codes of all teams as a spreadsheet. Who shows it subscribes to them. */
export const TeamLogins = observer(({ disabled }: { disabled: boolean }) => {
  const { group, teams, theme } = useConsole();
  return (
    <ItemCard component="section">
      <h2>{i18n.__('gameleader_info_teams')}</h2>
      <Button
        className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
        leftSection={<Download size={20} aria-hidden />}
        disabled={disabled}
        onClick={() => void createTeamsExcel(teams, group.groupName)}
      >
        {i18n.__('gameleader_info_download')}
      </Button>
    </ItemCard>
  );
});
