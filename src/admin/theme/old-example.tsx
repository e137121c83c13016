/*
 * Draws stand-still outlines of four player screens: map, items, general and chat. The caller owns
 * the state: it says which page shows, whether the menu is open and whether tracking is active,
 * and showMenu hands back the wish to open or close the menu. The page name selects a component
 * from a table, while the side menu and the top bar stay around it. Theme fields become class
 * names through inColours, applyText and applyBorder, so a changed field shows at the next render.
 * Apart from the two buttons for the menu, the buttons drawn here are plain elements without a
 * handler.
 */
import * as fixed from '#core/i18n/fixed-texts.ts';
import './old-example.css';
import type { LucideIcon } from 'lucide-react';
import ArrowLeft from 'lucide-react/icons/arrow-left';
import Camera from 'lucide-react/icons/camera';
import ChartColumn from 'lucide-react/icons/chart-column';
import ImageSign from 'lucide-react/icons/image';
import Lightbulb from 'lucide-react/icons/lightbulb';
import ListTodo from 'lucide-react/icons/list-todo';
import LocateFixed from 'lucide-react/icons/locate-fixed';
import Mail from 'lucide-react/icons/mail';
import MapSign from 'lucide-react/icons/map';
import MessagesSquare from 'lucide-react/icons/messages-square';
import Rss from 'lucide-react/icons/rss';
import Settings from 'lucide-react/icons/settings';
import SquareCheck from 'lucide-react/icons/square-check';
import User from 'lucide-react/icons/user';
import X from 'lucide-react/icons/x';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { applyBorder, applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { ChatWithUser } from '#ui/chat/chat-with-user.tsx';
import { PropertiesMenu } from '#ui/properties-menu.tsx';
import type { ExamplePage } from '#ui/theme-preview.ts';
import type { OldPreview } from './old-colours.ts';
import { dummyProperties, exampleChatMessages } from './old-example-data.ts';
import type { ThemeValues } from './theme-values.ts';

/**
 * All four screens take the same props, so that the table of pages can hold any of them and
 * OldExample can render its choice without knowing which one it is. A screen picks out what it
 * needs: the chat, for example, reads the theme alone.
 */
interface PageProps extends OldPreview {
  theme: ThemeValues;
  /**
   * Asks the owner of the state to open the side menu. MenuBar alone puts it behind a button.
   */
  openMenu(): void;
}

/**
 * Style '2' gives two placeholders for icons, and any other value gives the name of the demo app.
 * The list is const so that its entries keep their literal types, which i18n.__ needs to accept
 * them as keys.
 */
const TopBar = observer(({ theme }: { theme: ThemeValues }) => (
  <header className={`top-bar ${inColours(theme, 'topBar', 'textTopBar')}`}>
    {theme.topBarStyle === '2' ? (
      (['admin_theme_example_gameicon', 'admin_theme_example_groupicon'] as const).map(text => (
        <span key={text} className="placeholder">
          <ImageSign size={18} aria-hidden /> {i18n.__(text)}
        </span>
      ))
    ) : (
      <strong>
        <User size={18} aria-hidden /> {fixed.demoApp}
      </strong>
    )}
  </header>
));

/**
 * The text key of an entry is also its React key in the list, so no two entries may share one.
 */
const menu: [LucideIcon, TextKey][] = [
  [MapSign, 'gameleader_menu_map_linktext'],
  [Mail, 'gameleader_menu_messages_linktext'],
  [ChartColumn, 'gameleader_menu_scores_linktext'],
  [SquareCheck, 'gameleader_menu_checks_linktext'],
  [Rss, 'gameleader_menu_triggers_linktext'],
  [ArrowLeft, 'gameleader_menu_groupselection_linktext'],
  [X, 'gameleader_menu_logout_linktext'],
];

/**
 * The list stays in the page when the menu is closed: only the class move-right comes and goes,
 * and aria-hidden keeps the closed menu from screen readers. The background goes on the list, but
 * the text colour goes on the separate entries.
 */
const SideMenu = observer(({ theme, isOpen }: { theme: ThemeValues; isOpen: boolean }) => (
  <ul className={`side-menu ${isOpen ? 'move-right' : ''} ${theme.menuBackground}`} aria-hidden={!isOpen}>
    {menu.map(([Sign, text]) => (
      <li key={text} className={applyText(theme.textMenu)}>
        {/* The last layer shows under the pointer alone. */}
        <span className={`hover ${theme.menuHover}`} />
        <Sign size={20} aria-hidden /> {i18n.__(text)}
      </li>
    ))}
  </ul>
));

/**
 * A fixed count of 99, there to show the two label colours on top of a menu button.
 */
const Count = observer(({ theme }: { theme: ThemeValues }) => (
  <span className={`count ${inColours(theme, 'labelBackground', 'textLabel')}`}>99</span>
));

/**
 * The menu for style '2'. Only its last entry is a real button, since it opens the side menu; as
 * it holds nothing but an icon, it needs the aria-label.
 */
const MenuBar = observer(({ theme, openMenu }: PageProps) => {
  // The border follows the background of the page, not a field of the bar itself, so picking
  // another background changes this bar as well.
  const entry = `entry ${applyBorder(theme.background)}`;
  return (
    <nav className={`menu-bar ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`}>
      <span className={entry}>
        <MessagesSquare aria-hidden />
      </span>
      <span className={entry}>
        <ListTodo aria-hidden />
        <Count theme={theme} />
      </span>
      <button
        type="button"
        className={entry}
        aria-label={i18n.__('gameleader_menu_scores_linktext')}
        onClick={openMenu}
      >
        <ChartColumn aria-hidden />
      </button>
    </nav>
  );
});

/**
 * The menu for style '1'. It has no entry that opens the side menu, so with this style openMenu
 * goes unused and the menu opens only when the owner sets isMenuOpen.
 */
const CornerMenu = observer(({ theme }: PageProps) => {
  const look = `round ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`;
  return (
    <nav className="corner-menu">
      <span className={look}>
        <MessagesSquare aria-hidden />
        <Count theme={theme} />
      </span>
      <span className={look}>
        <ListTodo aria-hidden />
      </span>
    </nav>
  );
});

/**
 * The settings button names the same two fields as the main buttons but in reverse order, so it
 * wears their text colour behind their button colour. A change to either field therefore shows in
 * two ways on this screen.
 */
const MapExample = observer((props: PageProps) => {
  const { theme, trackingActive } = props;
  // Both candidates are defined at module level, so the choice gives React the same component at
  // each render and the menu mounts anew only when the style changes. A component made in here
  // would mount again every time.
  const Menu = theme.menuStyle === '2' ? MenuBar : CornerMenu;
  // One button stands for both states of tracking. With the colours of a new theme it gets 'blue
  // lighten-2' while trackingActive is true and 'grey lighten-2' while it is false.
  const tracking = applyText(trackingActive ? theme.textPositionTrackingActive : theme.textPositionTracking);
  return (
    <>
      <img className="map" src="/images/example-map.png" alt="" />
      <PropertiesMenu properties={dummyProperties} theme={theme} maxCount={2} demo />
      <span className={`round settings ${inColours(theme, 'textButtonPrimary', 'buttonPrimary')}`}>
        <Settings aria-hidden />
      </span>
      <span
        className={`round tracking ${theme.menuStyle === '2' ? '' : 'extra-bottom'} ${theme.positionTrackingBackground} ${tracking}`}
      >
        <LocateFixed aria-hidden />
      </span>
      <Menu {...props} />
    </>
  );
});

/** The way back, and the button for the way on. */
const PageEnd = observer(({ theme }: { theme: ThemeValues }) => (
  <footer>
    <div className={`sub-bar ${inColours(theme, 'subBar', 'textSubBar')}`}>
      <ArrowLeft aria-hidden />
    </div>
    <div className={`wide-button ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`}>
      {i18n.__('admin_theme_example_button_primary')}
    </div>
  </footer>
));

/**
 * The fourth place is optional: only the first item sets it, and the others leave it undefined,
 * which renders no label. The third place doubles as the React key and has to be unique.
 */
const items: [LucideIcon, TextKey, TextKey, isChecked?: true][] = [
  [Lightbulb, 'admin_multiplechoice', 'admin_theme_example_question1', true],
  [Lightbulb, 'open_question', 'admin_theme_example_question2'],
  [Mail, 'message', 'admin_theme_example_question3'],
  [Camera, 'photo_question', 'admin_theme_example_question4'],
];

const ItemsExample = observer(({ theme }: PageProps) => (
  <>
    <ul className="items">
      {items.map(([Sign, kind, text, isChecked]) => (
        <li key={text} className={inColours(theme, 'itemBackground', 'textItem')}>
          <small className={applyText(theme.headerPrimary)}>
            <Sign size={16} aria-hidden /> {i18n.__(kind)}
            {isChecked && (
              <span className={`check ${inColours(theme, 'labelBackground', 'textLabel')}`}>
                {i18n.__('admin_manualcheck')}
              </span>
            )}
          </small>
          {i18n.__(text)}
        </li>
      ))}
    </ul>
    <PageEnd theme={theme} />
  </>
));

/**
 * Gathers what the other screens lack: headings, a field in its error state, the error text, and
 * the secondary and tertiary buttons. The field is marked invalid by hand, as nothing validates it
 * here.
 */
const GeneralExample = observer(({ theme }: PageProps) => {
  // Serves as the caption, as the starting text of the field and as its key. React reads
  // defaultValue only when an input mounts, so without the key a label in another language would
  // leave the old text in the field.
  const label = i18n.__('admin_theme_example_input');
  return (
    <>
      <div className="general">
        <h2>{i18n.__('admin_theme_example_h2')}</h2>
        <h4>{i18n.__('admin_theme_example_h4')}</h4>
        <p>{i18n.__('admin_theme_example_p')}</p>
        <label className={applyText(theme.validationError)}>
          {label}
          <input
            key={label}
            required
            maxLength={12}
            defaultValue={label}
            aria-invalid
            className={applyText(theme.text)}
          />
        </label>
        <p className={`error ${inColours(theme, 'validationError', 'textValidationError')}`}>
          {i18n.__('admin_gametype_triggers_timer_value_error', { max: 100 })}
        </p>
        <span className={`small-button ${inColours(theme, 'buttonSecondary', 'textButtonSecondary')}`}>
          {i18n.__('admin_theme_example_button_secondary')}
        </span>
        <span className={`tiny-button ${inColours(theme, 'buttonTertiary', 'textButtonTertiary')}`}>
          {i18n.__('admin_theme_example_button_tertiary')}
        </span>
      </div>
      <PageEnd theme={theme} />
    </>
  );
});

/**
 * The messages are a constant, so there is nothing to wait for and loading is fixed at false. The
 * spread makes a copy of the theme, which keeps the two added dates out of the values of the form.
 */
const ChatExample = observer(({ theme }: PageProps) => (
  <ChatWithUser
    loading={false}
    type="TeamToHost"
    from="host"
    to={{ teamId: 'demoTeam', teamName: 'The Explorers' }}
    messages={exampleChatMessages}
    // The values of a form lack the dates of a theme.
    theme={{ ...theme, createdAt: 0, lastUpdated: 0 }}
    demo
  />
));

/**
 * Partial, because ExamplePage may name pages that have no outline here. OldExample has to expect
 * undefined for those.
 */
const pages: Partial<Record<ExamplePage, ComponentType<PageProps>>> = {
  main: MapExample,
  items: ItemsExample,
  general: GeneralExample,
  chat: ChatExample,
};

interface OldExampleProps {
  theme: ThemeValues;
  shown: OldPreview;
  /**
   * Takes the wanted state rather than toggling: the button in the menu bar sends true, and the
   * area beside the open menu sends false.
   */
  showMenu(isOpen: boolean): void;
}

/** The screens of the older player interface, in outline, in the colours of a theme. */
export const OldExample = observer(({ theme, shown, showMenu }: OldExampleProps) => {
  // A page without an entry gives undefined. The main area then stays empty but keeps its colours,
  // and the bar and the menu still show.
  const Shown = pages[shown.page];
  return (
    <div className="old-example">
      <SideMenu theme={theme} isOpen={shown.isMenuOpen} />
      <TopBar theme={theme} />
      <main className={inColours(theme, 'background', 'text')}>
        {Shown && <Shown {...shown} theme={theme} openMenu={() => showMenu(true)} />}
      </main>
      {shown.isMenuOpen && (
        <button type="button" className="beside-menu" aria-label={i18n.__('close')} onClick={() => showMenu(false)} />
      )}
    </div>
  );
});
