/*
 * Asks a new team for its e-mail address and its phone number, each as a question of its own. The
 * typed text stays in local state, which starts with what the team's fields hold already. The
 * setter is called on confirming, if the text passes its check; otherwise the question shows an
 * error.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { isContactAddress } from '#core/contact-address.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { isPhoneNumber, mayBePhoneNumber, withoutGaps } from './contact-rules.ts';
import type { NewTeam } from './onboarding.ts';
import { Question } from './question.tsx';

interface ContactPage {
  individual: boolean;
  team: NewTeam;
}

interface EmailProps extends ContactPage {
  /** The use that the game makes of the address. */
  showEndGameText?: string;
  setEmail(address: string): void;
}

export const Email = observer(({ individual, team, showEndGameText, setEmail }: EmailProps) => {
  const [address, setAddress] = useState(team.fields.email ?? '');
  const [isRefused, setRefused] = useState(false);
  // With an empty address `confirm` is an empty string, so `Question` gets no caption for the
  // button.
  return (
    <Question
      question={i18n.__(
        individual ? 'new_player_onboarding_player_email_individual' : 'new_player_onboarding_player_email_team',
      )}
      note={showEndGameText}
      error={isRefused && i18n.__('new_player_onboarding_player_email_invalid')}
      type="email"
      autoComplete="email"
      confirm={address && i18n.__('continue')}
      value={address}
      onChange={setAddress}
      onConfirm={() => (isContactAddress(address) ? setEmail(address) : setRefused(true))}
    />
  );
});

/** Digits of a phone number from which on the button shows. */
const almostComplete = 8;

export const Phone = observer(({ individual, team, setPhone }: ContactPage & { setPhone(number: string): void }) => {
  const [number, setNumber] = useState(team.fields.phone ?? '');
  const [isRefused, setRefused] = useState(false);
  return (
    <Question
      question={i18n.__(
        individual ? 'new_player_onboarding_player_phone_individual' : 'new_player_onboarding_player_phone_team',
      )}
      error={isRefused && i18n.__('new_player_onboarding_player_phone_invalid')}
      type="tel"
      autoComplete="tel"
      confirm={number.length > almostComplete && i18n.__('continue')}
      value={number}
      onChange={typed => {
        // Gaps have to go before the check, which knows no slash: "0151/23456789" would be
        // refused, but "015123456789" passes.
        const written = withoutGaps(typed);
        // Other input is dropped and the field keeps its last text: an "a" typed after "0123"
        // changes nothing.
        if (mayBePhoneNumber(written)) setNumber(written);
      }}
      onConfirm={() => (isPhoneNumber(number) ? setPhone(number) : setRefused(true))}
    />
  );
});
