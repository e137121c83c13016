export const account = {
  account_mail_stays:
    'This server doesn’t send emails yet. Whoever runs it can give you the link: the server’s log names the file.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'We’ve sent you a link to choose a new password. Nothing there? Look in your spam folder too.',
  admin_account_password_reset_send: 'Send me a link',
  admin_account_status_newpassword_caption: 'New password',
  admin_account_status_oldpassword_caption: 'Current password',
  admin_account_status_oldpassword_placeholder: 'Your current password',
  admin_account_status_password_change_button: 'Save password',
  admin_account_status_password_change_incorrect_error: 'Your current password isn’t right.',
  admin_account_status_password_change_paragraph:
    'Your password has been in use for a long time. Choose a new one to go on.',
  admin_account_status_password_changed_confirmation: 'Your password has been changed',
  admin_account_status_passwords_equal_error: 'Your new password is the same as the current one. Choose another.',
  admin_account_status_repeat_caption: '(again)',
  admin_account_status_verify_check_email_inbox_button: 'Check your inbox',
  admin_settings_users_create_email_caption: 'Email address',
  admin_settings_users_create_email_error: 'Enter a complete email address.',
  admin_settings_users_create_email_placeholder: 'name@example.com',
  admin_settings_users_create_password_error:
    'Use 6 to 32 characters, with a capital letter, a small letter and a digit.',
  admin_settings_users_create_password_placeholder: 'Password',
  admin_settings_users_create_password_repeat_error: 'The two passwords aren’t the same.',
  verify_address_caption: 'Your email address',
  verify_address_no: 'No, it isn’t',
  verify_address_question:
    'The account “__account__” wants to use your address __address__ to sign in and to choose new passwords. Is it your account?',
  verify_address_yes: 'Yes, it’s mine',
  verify_check_email_inbox_button: 'Check your inbox',
  verify_check_email_inbox_paragraph:
    'We’ve sent you an email. Open the link in it to confirm your address. Nothing there? Look in your spam folder too.',
  verify_email_button: 'Send confirmation email',
  verify_email_paragraph: 'Your email address isn’t confirmed yet. Have an email sent to you and open the link in it.',
} as const;
