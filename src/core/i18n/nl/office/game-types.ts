import type { gameTypes as keys } from '#core/i18n/en/office/game-types.ts';

export const gameTypes: Record<keyof typeof keys, string> = {
  admin_gametype_delete_warning:
    'Dit speltype verdwijnt voorgoed, met zijn triggers en acties. Locaties die ervan gemaakt zijn: __count__.',
  admin_gametype_send_score_email_error:
    'Een e-mail zonder scores en zonder foto’s is leeg. Kies minstens een van beide.',
};
