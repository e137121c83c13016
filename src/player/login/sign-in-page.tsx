/*
 * Lets a person in by three ways that meet in enter: a typed name and password, the demo button
 * and a scanned QR code. enter keeps the shared processing flag and leaves it to its caller what
 * to say on failure. A successful login doesn't navigate from here: once the user has roles, a
 * continue button stands where the form was. While the scanner is open the main part is hidden,
 * and the text it reads goes to scanned, which may open an AR test instead of logging in. Repeated
 * taps on the logo bring out the build and an offer to change pages.
 */
import './login-page.css';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { readLoginCode } from '#core/login-code.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { loadable } from '#ui/loadable.tsx';
import { goOn } from '#ui/login-redirect.ts';
import { pathTo } from '#ui/navigation.ts';
import { refusalText, withoutRoleText } from '#ui/refusal-text.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { Button } from '../ui/button.tsx';
import { ask } from '../ui/dialogs.tsx';
import { Loader } from '../ui/loader.tsx';
import { MessageLine, useShortMessage } from '../ui/message-line.tsx';
import { TextField } from '../ui/text-field.tsx';
import { ThemeContext } from '../ui/theme.ts';
import { type ArTestObject, readArTest } from './ar-test-code.ts';
import { editionLook } from './edition-look.ts';
import { LeftGame, useWayBack } from './left-game.tsx';
import { demoLogin, useEditionKey } from './login-edition.ts';

/**
 * The scanner and the AR test are imported dynamically, apart from this page's own imports, with
 * Loader to show while they are awaited.
 */
const ScanView = loadable(() => import('../ui/scan-view.tsx'), { waiting: Loader });
const ArTest = loadable(() => import('./ar-test.tsx'), { waiting: Loader });

/** Taps after which the logo shows the build, and those after which it offers the newer sign-in page. */
const buildTap = 5;
const newerDoorTap = 10;

/**
 * The first three go with the ways of logging in. The keys camera and code are looked up by what
 * ScanView hands to onFailure, so they have to match its values.
 */
const refusals = {
  typed: fixed.wrongPassword,
  demo: fixed.magicLoginFailed,
  scanned: fixed.invalidQr,
  camera: fixed.qrScanFailed,
  code: fixed.unreadableQr,
};

async function offerNewerDoor(): Promise<void> {
  const isWanted = await ask({
    title: fixed.betaUi,
    text: fixed.betaUiQuestion,
    confirm: fixed.yes,
    cancel: fixed.no,
  });
  // Loads a new page, so the state of this one, the tap count included, is gone afterwards.
  if (isWanted) location.assign('/new/login');
}

/**
 * A path alone has no meaning outside this page, so it is completed with the origin to a full
 * address.
 */
const openOutside = (page: 'privacy' | 'cookies') => phone.openOutside(new URL(pathTo(page), location.origin).href);

/** The sign-in page of the older interface, for every account that has a password. */
export default observer(function SignIn() {
  const [taps, setTaps] = useState(0);
  const [message, show] = useShortMessage();
  // The demo button has a message of its own, drawn right below it; the form and the scanner share
  // the other one.
  const [demoMessage, showDemo] = useShortMessage();
  const [processing, setProcessing] = useState(false);
  // While this is set, main only gets a class that hides it and stays mounted, so what was typed
  // into the form is still there after a cancelled scan.
  const [scanning, setScanning] = useState(false);
  const [arTestObj, setArTestObj] = useState<ArTestObject>();
  const { className, theme } = editionLook(useEditionKey(), 'login');
  const demo = demoLogin();
  const wayBack = useWayBack();

  // The caller's refuse handles the rejection, so processing is cleared after a failure as well as
  // after a success. The check at the top matters for scans above all, as the scan button isn't
  // disabled during a login.
  const enter = async (username: string, password: string, refuse: (error: unknown) => void) => {
    if (processing) return;
    setProcessing(true);
    await pageClient().loginWithPassword(username, password).catch(refuse);
    setProcessing(false);
  };

  const signIn = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // The fields have no value prop: the inputs keep their own text, and it is read here by name.
    // The names must stay the same as those on the two TextFields below.
    const values = new FormData(event.currentTarget);
    void enter(String(values.get('username')), String(values.get('password')), error =>
      show(() => refusalText(error, refusals.typed)),
    );
  };

  const scanned = (text: string) => {
    // The scanner closes first, whatever the text holds, because the messages stand in the part
    // that is hidden during a scan.
    setScanning(false);
    // The AR test has precedence: a text that readArTest accepts isn't tried as a login.
    const arObj = readArTest(text);
    if (arObj) return setArTestObj(arObj);
    const code = readLoginCode(text);
    // readLoginCode also knows codes with a lobbyCode or an accessCode. This page logs in by name
    // and password only, so those are refused like a text that is no code at all.
    if (!code || !('username' in code)) return show(() => refusals.scanned);
    void enter(code.username, code.password, error => show(() => refusalText(error, refusals.scanned)));
  };

  const tapLogo = () => {
    setTaps(taps + 1);
    // setTaps changes the count only for the next render, so taps is still the old one here. At
    // the tenth tap it is 9, and 9 + 1 reaches the limit. Later taps ask again, as the count isn't
    // reset.
    if (taps + 1 >= newerDoorTap) void offerNewerDoor();
  };

  // Shared by both fields. Typing takes the last message away; the arrow function keeps the change
  // event from reaching show as if it were a message.
  const field = { autoComplete: 'off', autoCapitalize: 'none', disabled: processing, onChange: () => show() };
  return (
    <ThemeContext value={theme}>
      <div className={`loginContainer ${className}`}>
        <main className={scanning ? 'hidden' : ''} style={themeProvider.background(theme)}>
          <UnseenHeading>{fixed.signIn}</UnseenHeading>
          <button type="button" className="logo" onClick={tapLogo}>
            <img src="/images/logo-trovel.png" alt={fixed.logo} width="112" height="112" />
          </button>
          {demo && (
            <Button
              id="magicLink"
              kind="tertiary"
              disabled={processing}
              onClick={() => enter(demo.username, demo.password, () => showDemo(() => refusals.demo))}
            >
              {demo.text}
            </Button>
          )}
          <MessageLine>{demoMessage}</MessageLine>
          {phone.isApp && (
            <Button id="qrScan" kind="tertiary" icon="scan" onClick={() => setScanning(true)}>
              {fixed.scanQr}
            </Button>
          )}
          <MessageLine>{message || withoutRoleText()}</MessageLine>
          {!message && <LeftGame wayBack={wayBack} />}
          {pageClient().user?.roles?.length ? (
            <Button icon="next" disabled={processing} onClick={() => goOn('old')}>
              {i18n.__('continue')}
            </Button>
          ) : (
            <form className="loginForm" noValidate onSubmit={signIn}>
              <TextField {...field} label={fixed.username} placeholder={fixed.username} name="username" />
              <TextField
                {...field}
                label={
                  <>
                    {fixed.password}
                    {!phone.isApp && (
                      <>
                        {'\u00a0\u00a0\u00a0'}
                        <a href={pathTo('PasswordReset')}>{fixed.forgotPassword}</a>
                      </>
                    )}
                  </>
                }
                placeholder={fixed.password}
                name="password"
                type="password"
              />
              <footer>
                {taps >= buildTap && <span>{publicSettings().build} | </span>}
                <button type="button" className="textLink" onClick={() => openOutside('privacy')}>
                  {i18n.__('privacy')}
                </button>
                {'\u00a0|\u00a0'}
                <button type="button" className="textLink" onClick={() => openOutside('cookies')}>
                  {fixed.cookies}
                </button>
              </footer>
              <Button type="submit" disabled={processing}>
                {fixed.signIn}
              </Button>
            </form>
          )}
        </main>
        {scanning && (
          <ScanView
            cancel={i18n.__('login_qr_cancel')}
            onCancel={() => setScanning(false)}
            onScanned={scanned}
            onFailure={at => {
              // The page has to be visible again before the message can be seen on it.
              setScanning(false);
              show(() => refusals[at]);
            }}
          />
        )}
        {arTestObj && <ArTest arObj={arTestObj} closeHandler={() => setArTestObj(undefined)} />}
        {processing && <Loader />}
      </div>
    </ThemeContext>
  );
});
