import './inbox-switch.css';
import { observer } from 'mobx-react-lite';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { MessageCount } from '#model/play/messages.ts';
import { goTo } from '#ui/navigation.ts';
import { inboxNames } from '../play/inbox-names.ts';
import { openInboxItems } from '../play/open-things.ts';
import { usePlay } from '../play/play.ts';

/** Leads between the chat and the assignments. `side`: "left" on the chat page, "right" on that of the assignments. */
export const NavigationSlider = observer(({ side }: { side: 'left' | 'right' }) => {
  const { group, team, theme } = usePlay();
  const { gameTypeSwitchInbox } = group.game.genericProperties;
  const names = inboxNames(group);
  const tabs = [
    {
      page: 'play.inbox_new',
      isOpen: side === 'left',
      activeLook: themeProvider.inboxSliderLeftActive,
      caption: names.chat,
      count: MessageCount.live.findOne(team._id)?.count ?? 0,
    },
    {
      page: 'play.assignments_new',
      isOpen: side === 'right',
      activeLook: themeProvider.inboxSliderRightActive,
      caption: names.assignments,
      count: openInboxItems(team),
    },
  ] as const;
  const letters = tabs.reduce((sum, { caption }) => sum + caption.length, 0);
  return (
    <nav className="inboxSwitch" style={{ ...themeProvider.inboxSlider(theme), ['--letters' as string]: letters }}>
      {(gameTypeSwitchInbox ? [...tabs].reverse() : tabs).map(({ page, isOpen, activeLook, caption, count }) => (
        <button
          key={page}
          type="button"
          aria-current={isOpen ? 'page' : undefined}
          style={isOpen ? activeLook(theme) : themeProvider.inboxSlider(theme)}
          onClick={() => goTo(page, { _id: group._id })}
        >
          <span>{caption}</span>
          {count > 0 && <span className="count">{count}</span>}
        </button>
      ))}
    </nav>
  );
});
