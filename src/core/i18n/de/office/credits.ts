import type { credits as keys } from '#core/i18n/en/office/credits.ts';

export const credits: Record<keyof typeof keys, string> = {
  admin_credits_low_subject: 'Ihre Credits gehen zur Neige',
  admin_credits_low_warning:
    'Sie haben noch __credits____caption__. Laden Sie rechtzeitig auf, damit Ihre Gruppen weiterspielen können.',
};
