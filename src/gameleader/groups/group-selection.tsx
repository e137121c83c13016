import * as fixed from '#core/i18n/fixed-texts.ts';
import './group-selection.css';
import { ActionIcon, Button, NativeSelect } from '@mantine/core';
import LogOut from 'lucide-react/icons/log-out';
import Users from 'lucide-react/icons/users';
import { observer } from 'mobx-react-lite';
import { applyText, inColours } from '#core/colour-classes.ts';
import { completeTheme } from '#core/fallback-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { trimString } from '#core/texts.ts';
import { Icons } from '#model/office/icons.ts';
import { ownToday } from '#model/places/game-day.ts';
import { awaitedOn, type Group, Groups, todaysFirst } from '#model/places/groups.ts';
import { clientState } from '#platform/client/page.ts';
import { isSame } from '#platform/shared/changes.ts';
import { dataLoaded, groupsLimit, maxDays } from '#ui/client-state.ts';
import { theme } from '#ui/current-theme.ts';
import { CommonLayout } from '#ui/layouts.tsx';
import { pathTo } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { useLasting } from '#ui/use-lasting.ts';
import { logOut } from '../layout/log-out.ts';
import { gameDate } from './game-date.ts';

/** The periods of the list, in days. */
const periods = [
  [1, 'gameleader_groupselection_period_today_tomorrow'],
  [6, 'gameleader_groupselection_period_week'],
  [30, 'gameleader_groupselection_period_month'],
  [365, 'gameleader_groupselection_period_year'],
] as const;

const moreAtOnce = 1000;

function choosePeriod(days: number): void {
  clientState.set(maxDays, days);
  clientState.set(groupsLimit, undefined);
}

const groupLook = () => completeTheme(theme());

const GroupRow = observer(({ group }: { group: Group }) => {
  const { _id, groupName, game } = group;
  const look = groupLook();
  const icon = Icons.live.findOne(game?.genericProperties?.gameTypeIconId);
  return (
    <li>
      <a href={pathTo('gameleaderDashboard', { _id })}>
        {icon ? <img src={icon.url} alt="" /> : <i />}
        <span>
          {anyText(game?.gameName)} | {trimString(groupName, 20)}
        </span>
        <time className={applyText(look.headerPrimary)}>{gameDate(awaitedOn(group))}</time>
      </a>
    </li>
  );
});

/** The list of games from which a game leader chooses one. */
export default observer(function GroupSelection() {
  const isComing = !clientState.get(dataLoaded);
  // A longer list takes the place of the present one: nobody is led back to its top.
  const groups = useLasting(
    Groups.live.find({}, { sort: { groupGameDate: 1, groupName: 1 } }).toSorted(todaysFirst(ownToday())),
    (next, last) => (isComing && next.length === 0) || isSame(next, last),
  );
  const limit = clientState.get(groupsLimit);
  const look = groupLook();
  return (
    <CommonLayout>
      <header className={`groups-bar ${inColours(look, 'topBar', 'textTopBar')}`}>
        <Users size={26} aria-hidden />
        <h1>{i18n.__('gameleader_groupselection_caption')}</h1>
        <ActionIcon
          id="gameleader-logout"
          size={48}
          c="inherit"
          aria-label={i18n.__('gameleader_menu_logout_linktext')}
          onClick={logOut}
        >
          <LogOut size={24} aria-hidden />
        </ActionIcon>
      </header>
      <main className={`groups ${inColours(look, 'background', 'text')}`}>
        <NativeSelect
          id="maxDays"
          size="md"
          label={i18n.__('gameleader_groupselection_period')}
          value={clientState.get(maxDays)}
          onChange={({ currentTarget }) => choosePeriod(Number(currentTarget.value))}
          data={periods.map(([days, caption]) => ({ value: String(days), label: i18n.__(caption) }))}
        />
        {groups.length === 0 && !isComing && <p>{i18n.__('gameleader_groupselection_empty')}</p>}
        <ul title={fixed.groupList} className={inColours(look, 'itemBackground', 'textItem')}>
          {groups.map(group => (
            <GroupRow key={group._id} group={group} />
          ))}
        </ul>
        {groups.length >= limit && (
          <Button
            className="loadMore"
            variant="default"
            size="lg"
            onClick={() => clientState.set(groupsLimit, limit + moreAtOnce)}
          >
            {i18n.__('gameleader_groupselection_showmore')}
          </Button>
        )}
      </main>
    </CommonLayout>
  );
});
