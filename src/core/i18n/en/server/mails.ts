export const mails = {
  admin_email_footer: 'You get this email because you or your team gave us this address.',
  admin_email_greetings: 'Kind regards,',
  endgame_mail_button: 'See your __what__',
  endgame_mail_description: 'Thanks for playing! With the button below you’ll find your __what__.',
  endgame_mail_subject: 'Your game: __what__',
} as const;
