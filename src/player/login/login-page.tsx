import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState, pageClient, pageRouter } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { loadable } from '#ui/loadable.tsx';
import { goOn, isAtDoor, redirectLoggedInUser } from '#ui/login-redirect.ts';
import { currentPage } from '#ui/navigation.ts';
import { OneSignalInit } from '#ui/push-registration.ts';
import { withoutRoleText } from '#ui/refusal-text.ts';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import { MessageLine, useShortMessage } from '../ui/message-line.tsx';
import { type ArTestObject, readArTest } from './ar-test-code.ts';
import { chooseEntryLanguage } from './entry-language.ts';
import { LeftGame, useWayBack } from './left-game.tsx';
import { LobbyEntrance } from './lobby-entrance.tsx';
import { hasLobbyLocation, noticesId, useEditionKey } from './login-edition.ts';
import { AccessCodeForm, PasswordForm } from './login-forms.tsx';
import { LoginFrame } from './login-frame.tsx';
import { login, loginToLobby, loginWithAccessCode, loginWithScan, type Refusal } from './ways-in.ts';

const ScanView = loadable(() => import('../ui/scan-view.tsx'), { waiting: Loader });
const EarlierGame = loadable(() => import('./earlier-game.tsx'), { waiting: Loader });
const ArTest = loadable(() => import('./ar-test.tsx'), { waiting: Loader });

const millisecondsToMoveOn = 2000;

/** Offers a button to people who are signed in and still here: usually they are sent on by themselves. */
const MovingOn = observer(({ message }: { message: string }) => {
  const [isWaiting, setWaiting] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setWaiting(false), millisecondsToMoveOn);
    return () => clearTimeout(timer);
  }, []);
  if (isWaiting) return <Loader />;
  return (
    <div className="loginForm">
      <MessageLine>{message}</MessageLine>
      <Button onClick={() => goOn('new')}>{i18n.__('login_continue')}</Button>
    </div>
  );
});

/** The players' door: by a code, by the name of an account, or by what a link or a QR code brings along. */
export default observer(function Login() {
  const editionKey = useEditionKey();
  const [isTypingCode, setTypingCode] = useState(phone.isApp);
  const [isRegular, setRegular] = useState(() => !!currentPage().query.lobby);
  const [refusal, show] = useShortMessage();
  const message = refusal || withoutRoleText();
  const [processing, setProcessing] = useState(false);
  const [opening, setOpening] = useState(false);
  const [qrOpen, setQrOpen] = useState(false);
  const [arTestObj, setArTestObj] = useState<ArTestObject>();
  const [isStartingAnew, setStartingAnew] = useState(false);

  const follow = async (login: Promise<Refusal>): Promise<boolean> => {
    setProcessing(true);
    const refusal = await login;
    setProcessing(false);
    setOpening(false);
    if (refusal) show(refusal);
    return !refusal;
  };
  /** Leads on after a login by a link: others do so by themselves, but none does while the address holds a code. */
  const followLink = async (login: Promise<Refusal>) => {
    if (await follow(login)) void redirectLoggedInUser('new');
    else pageRouter().replace('login');
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the address counts once, when somebody opens it.
  useEffect(() => {
    chooseEntryLanguage();
    const { lobby, qac } = currentPage().query;
    if (lobby) void followLink(loginToLobby(lobby));
    if (!qac) return;
    setOpening(true);
    void followLink(loginWithAccessCode(qac));
  }, []);

  useEffect(() => {
    // The form below has begun.
    if (isStartingAnew) setStartingAnew(false);
  }, [isStartingAnew]);

  const wayBack = useWayBack();
  const isGoingOn = wayBack === 'access code' || wayBack === 'lobby code';
  useEffect(() => {
    if (isGoingOn) setTypingCode(wayBack === 'access code');
  }, [isGoingOn, wayBack]);

  const form = { message, processing, follow };
  /** Changes between the forms. The message of one is no matter of the other. */
  const typeCode = (isTyping: boolean) => {
    show();
    setTypingCode(isTyping);
  };
  const isForVisitors = hasLobbyLocation(editionKey);
  const hasLobbyForm = isForVisitors || wayBack === 'lobby code';
  /** Leads to the form for user names, or to that for the codes of visitors' games. */
  const leaveBoxes = (isForUserName: boolean) => {
    typeCode(false);
    setRegular(isForUserName);
  };
  const startAnew = () => {
    leaveBoxes(false);
    setStartingAnew(true);
  };
  const enter = () => {
    if (pageClient().user?.roles?.length) {
      if (!clientState.get(isAtDoor)) return <MovingOn message={message} />;
      return editionKey ? <EarlierGame isForVisitors={isForVisitors} onNew={startAnew} /> : <Loader />;
    }
    if (isTypingCode) {
      return (
        <AccessCodeForm
          {...form}
          onChange={() => show()}
          onRegularLogin={() => leaveBoxes(true)}
          onLobbyCode={hasLobbyForm ? () => leaveBoxes(false) : undefined}
        />
      );
    }
    if (!isRegular && hasLobbyForm) {
      return <LobbyEntrance {...form} isStartingAnew={isStartingAnew} onRegularLogin={() => setRegular(true)} />;
    }
    return <PasswordForm {...form} login={login} onCode={() => typeCode(true)} />;
  };

  const scan = qrOpen && (
    <ScanView
      cancel={i18n.__('login_qr_cancel')}
      message={message}
      onCancel={() => setQrOpen(false)}
      onScanned={text => {
        setQrOpen(false);
        const arObj = readArTest(text);
        if (arObj) setArTestObj(arObj);
        else follow(loginWithScan(text));
      }}
      onFailure={at => show(() => i18n.__(at === 'camera' ? 'login_qr_scan_error' : 'login_qr_error'))}
    />
  );
  return (
    <LoginFrame
      screen="login"
      editionKey={editionKey}
      processing={processing}
      opening={opening}
      inPlace={scan}
      onTellingTap={() => phone.isApp && void noticesId(editionKey).then(OneSignalInit)}
    >
      {/* Above the boxes for another game's code this notice would speak of the wrong game. */}
      {!message && (isGoingOn || isTypingCode === phone.isApp) && <LeftGame wayBack={wayBack} />}
      {enter()}
      {phone.isApp && (
        <Button kind="tertiary" icon="scan" disabled={processing} onClick={() => setQrOpen(true)}>
          {fixed.qrLogin}
        </Button>
      )}
      {arTestObj && <ArTest arObj={arTestObj} closeHandler={() => setArTestObj(undefined)} />}
    </LoginFrame>
  );
});
