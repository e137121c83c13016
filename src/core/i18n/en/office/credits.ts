export const credits = {
  admin_credits_low_subject: 'Your credits are running low',
  admin_credits_low_warning:
    'You have __credits____caption__ left. Top up in time, so that your groups can go on playing.',
} as const;
