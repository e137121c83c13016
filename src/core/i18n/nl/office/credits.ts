import type { credits as keys } from '#core/i18n/en/office/credits.ts';

export const credits: Record<keyof typeof keys, string> = {
  admin_credits_low_subject: 'Je credits raken op',
  admin_credits_low_warning:
    'Je hebt nog __credits____caption__. Vul ze op tijd aan, zodat je groepen kunnen blijven spelen.',
};
