/*
 * Holds the words of the privacy policy, with the names of the application and the company filled
 * in by the page that draws it. It keeps no state and fetches nothing, so it can be drawn before
 * the names are known and again when they come. The sentences promise how long data stay, such as
 * six months after the day of a game, and who receives them. A change to the removal of old games
 * or to the services in use therefore needs a change here. The text is English only and stands
 * outside the translations.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

interface PrivacyPolicyProps {
  /**
   * May be empty: the first sentence then begins with "This app is made for games outdoors".
   */
  AppName: string;
  /**
   * May be empty too, and has two substitutes to suit the grammar: "we" where the company is the
   * subject, "us" after "Ask the organiser of your game, or".
   */
  CompanyName: string;
  /** The way to reach the company. */
  contact?: ReactNode;
}

/** The privacy policy. It names the application and the company of the edition that runs here. */
export const PrivacyPolicyEN = observer(({ AppName, CompanyName, contact }: PrivacyPolicyProps) => (
  <>
    <h1>Privacy policy</h1>
    <p>
      {AppName || 'This app'} is made for games outdoors, played by teams with their phones. This page says which data{' '}
      {CompanyName || 'we'} handle for that, why, and for how long.
    </p>

    <h2>When you play</h2>
    <ul>
      <li>The name of your team and, if you enter them, your own name, email address and phone number.</li>
      <li>
        The position of your phone while the game is open, so that things happen where you are. Your host and, in some
        games, the other teams see where your team is.
      </li>
      <li>Your answers, messages, photos and videos, and your score.</li>
      <li>The kind of phone and its language, so that a team’s phones can be told apart.</li>
    </ul>
    <p>
      The organiser of your game sees these data and decides what they are used for. We keep them on the organiser’s
      behalf. Six months after the day of your game we remove the game with your answers, messages, photos, videos,
      positions, names and contact data.
    </p>
    <p>
      Some games go on for months or years. There your own name, position and contact data go six months after you last
      played, and so do your messages, photos and videos while the game is open. Your answers and the log of the game
      stay until nobody has played it for six months.
    </p>

    <h2>When you organise games</h2>
    <p>
      We keep the name, email address and company of your account, what you make with it, and what we need to send
      invoices. We keep them for as long as you have an account, and invoices for as long as the law asks for.
    </p>

    <h2>Who else is involved</h2>
    <p>
      We use other companies’ services to store files, draw maps, show fonts, send emails and notices, and take
      payments. They get only what their part needs. We don’t sell data, and we show no advertisements.
    </p>

    <h2>Camera, microphone and position</h2>
    <p>
      Your phone asks before it gives these to the app, and you can take your permission back in the phone’s settings at
      any time. The app uses them only while you play.
    </p>

    <h2>Your rights</h2>
    <p>
      You may ask to see your data, to have them corrected or removed, or to take them with you, and you may object to
      their use. If you aren’t happy with our answer, you can turn to the data-protection authority of your country.
    </p>

    <h2>Questions</h2>
    <p>
      Ask the organiser of your game, or {CompanyName || 'us'}. <span id="contact">{contact}</span>
    </p>
  </>
));
