/*
 * Shows the players' screens around a demo game and keeps them in step with the editor in both
 * directions. The wish is a function that reads observed state, so page, theme and language are
 * followed by reactions instead of by new props. A wished page becomes a navigation of the page
 * router; a navigation made inside the preview is reported back through opened. DemoPlay hands the
 * game and its theme to the screens through the same context that they read in a real game.
 */
import './preview.css';
import { autorun, makeAutoObservable, reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { NewTheme } from '#core/theme.ts';
import { pageRouter } from '#platform/client/page.ts';
import { currentPage } from '#ui/navigation.ts';
import type { ExamplePage, PreviewWish } from '#ui/theme-preview.ts';
import AssignmentPage from '../assignments/assignment-page.tsx';
import ChatPage from '../chat/chat-page.tsx';
import { type Play, PlayContext } from '../play/play.ts';
import { PlayScreen } from '../play/play-screen.tsx';
import { Settings } from '../settings/settings-page.tsx';
import { Notification } from '../ui/notification.tsx';
import { ThemeContext } from '../ui/theme.ts';
import { demoLogos, getDemoGroup, getDemoMessages, getDemoTeam } from './demo-game.ts';
import { pageAt, targetOf } from './example-pages.ts';

/** The demo game in the theme that is being edited. */
class DemoPlay implements Play {
  readonly isDemo = true;
  readonly group = getDemoGroup();
  readonly team = getDemoTeam();
  readonly userDevice = { main: true } as const;
  readonly otherTeams = [];
  readonly mainTrack = undefined;
  readonly logoUrl = demoLogos;

  /**
   * The group, team and wish are left out of MobX's tracking here: they are set once. The theme
   * and messages getters become computed values, which follow whatever observed state they read.
   */
  constructor(readonly wish: () => PreviewWish) {
    makeAutoObservable(this, { group: false, team: false, wish: false });
  }

  get theme(): NewTheme | undefined {
    return this.wish().newTheme;
  }

  get messages() {
    return getDemoMessages(i18n.__('admin_theme_chat_okdoei'));
  }
}

const kinds = [
  ['info', 'admin_theme_test_generic'],
  ['success', 'admin_theme_test_positive'],
  ['warning', 'admin_theme_test_warning'],
  ['error', 'admin_theme_test_negative'],
] as const;

/** One notice of each kind. They stay, whatever is done with them. */
const DemoNotifications = observer(({ theme }: { theme: NewTheme }) => (
  <div className="demoNotificationsWrapper">
    {kinds.map(([kind, text]) => (
      <Notification
        key={kind}
        notice={{ kind, message: i18n.__(text), options: { theme, link: 'test' } }}
        onClose={() => {}}
      />
    ))}
  </div>
));

interface PreviewProps {
  /** The page and theme that the editor wants to see. Observed. */
  wish(): PreviewWish;
  /** Somebody has gone to another page here. */
  opened(page: ExamplePage): void;
}

/** The players' screens with a game made up for them, as the theme editor wants to see them. */
export const Preview = observer(({ wish, opened }: PreviewProps) => {
  // The initializer makes one DemoPlay for as long as this component stays mounted; a new one at
  // each render would hand the screens a new game each time.
  const [play] = useState(() => new DemoPlay(wish));
  useEffect(() => {
    const open = (page: ExamplePage) => {
      const { name, params } = targetOf(page);
      pageRouter().navigate(name, params);
    };
    // The first reaction fires at once, to bring the router to the wished page on mounting. The
    // second waits for a change of route.
    const stops = [
      reaction(() => wish().page, open, { fireImmediately: true }),
      reaction(
        () => currentPage().name,
        name => {
          // Main and compass share a route, so the wished page decides between them. With compass
          // wished, play.home_new gives compass and nothing is reported; with chat wished, it
          // gives main, and opened('main') follows. This comparison also keeps a navigation that
          // the wish itself caused from being reported back.
          const page = pageAt(name, wish().page);
          if (page !== wish().page) opened(page);
        },
      ),
      autorun(() => i18n.setLanguage(wish().language)),
    ];
    // Reactions outlive the component unless they are stopped, and would go on navigating after it
    // has gone.
    return () => {
      for (const stop of stops) stop();
    };
  }, [wish, opened]);

  const { theme } = play;
  // Until the editor has a theme there is nothing to draw; the effect above runs all the same,
  // since hooks come before this return.
  if (!theme) return null;
  const page = pageAt(currentPage().name, wish().page);
  // Main and compass have no page of their own on top: the play screen itself is what they show.
  const inner = {
    main: null,
    compass: null,
    items: <AssignmentPage />,
    chat: <ChatPage />,
    general: <Settings demo clickHandler={() => opened('main')} />,
  };
  return (
    <PlayContext value={play}>
      <ThemeContext value={theme}>
        <PlayScreen>{inner[page]}</PlayScreen>
        {wish().showNotifications && !['chat', 'general'].includes(page) && <DemoNotifications theme={theme} />}
      </ThemeContext>
    </PlayContext>
  );
});
