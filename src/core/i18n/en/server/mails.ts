export const mails = {
  account_mail_password_button: 'Choose a password',
  account_mail_password_subject: 'Choose a new password',
  account_mail_password_text: 'Choose a new password here. If you didn’t ask for one, you can ignore this email.',
  account_mail_verify_button: 'Confirm my address',
  account_mail_verify_subject: 'Confirm your email address',
  account_mail_verify_text:
    'The account “__account__” has named this email address. Is it your account? Confirm the address, so that we can reach you. If it isn’t yours, you can ignore this email.',
  admin_email_footer: 'You get this email because you or your team gave us this address.',
  admin_email_greetings: 'Kind regards,',
  booking_mail_button: 'Open the game',
  booking_mail_code: 'Or enter this code when you sign in: __code__',
  booking_mail_subject: 'Your game is ready: __game__',
  booking_mail_text:
    'Thanks for your booking! Open the game on your phone when you’re there. You can play up to and including __date__.',
  endgame_mail_button: 'See your __what__',
  endgame_mail_description: 'Thanks for playing! With the button below you’ll find your __what__.',
  endgame_mail_subject: 'Your game: __what__',
} as const;
