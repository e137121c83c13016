/*
 * Gives the Portuguese wording for looking after an account: resetting or changing a password and
 * confirming an e-mail address. One text covers servers that send no mail yet, where whoever runs
 * the server passes on the link. Keys starting with admin_ stand among the players' texts here,
 * although Portuguese is not one of officeLanguages.
 */
import type { account as keys } from '#core/i18n/en/players/account.ts';

/**
 * Two errors about equality mean opposite things: admin_account_status_passwords_equal_error turns
 * down a new password that equals the current one,
 * admin_settings_users_create_password_repeat_error a repetition that differs. The limits 6 and 32
 * are written into the text, not passed as values, so other limits mean rewriting it in each
 * language. verify_address_question needs both __account__ and __address__.
 */
export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Este servidor ainda não envia e-mails. Quem o gere pode dar-te a ligação: o registo do servidor indica o ficheiro.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'Enviámos-te uma ligação para escolheres uma nova palavra-passe. Não chegou nada? Vê também no spam.',
  admin_account_password_reset_send: 'Enviar ligação',
  admin_account_status_newpassword_caption: 'Nova palavra-passe',
  admin_account_status_oldpassword_caption: 'Palavra-passe atual',
  admin_account_status_oldpassword_placeholder: 'A tua palavra-passe atual',
  admin_account_status_password_change_button: 'Guardar palavra-passe',
  admin_account_status_password_change_incorrect_error: 'A tua palavra-passe atual não está certa.',
  admin_account_status_password_change_paragraph:
    'Já usas esta palavra-passe há muito tempo. Escolhe uma nova para continuar.',
  admin_account_status_password_changed_confirmation: 'A tua palavra-passe foi alterada',
  admin_account_status_passwords_equal_error: 'A nova palavra-passe é igual à atual. Escolhe outra.',
  admin_account_status_repeat_caption: '(outra vez)',
  admin_account_status_verify_check_email_inbox_button: 'Vê o teu e-mail',
  admin_settings_users_create_email_caption: 'E-mail',
  admin_settings_users_create_email_error: 'Escreve um e-mail completo.',
  admin_settings_users_create_email_placeholder: 'nome@exemplo.pt',
  admin_settings_users_create_password_error: 'Usa 6 a 32 caracteres, com uma maiúscula, uma minúscula e um algarismo.',
  admin_settings_users_create_password_placeholder: 'Palavra-passe',
  admin_settings_users_create_password_repeat_error: 'As duas palavras-passe não são iguais.',
  verify_address_caption: 'O teu endereço de e-mail',
  verify_address_no: 'Não',
  verify_address_question:
    'A conta “__account__” quer usar o teu endereço __address__ para iniciar sessão e escolher novas palavras-passe. A conta é tua?',
  verify_address_yes: 'Sim, é minha',
  verify_check_email_inbox_button: 'Vê o teu e-mail',
  verify_check_email_inbox_paragraph:
    'Enviámos-te um e-mail. Abre a ligação para confirmares o teu endereço. Não chegou nada? Vê também no spam.',
  verify_email_button: 'Enviar e-mail de confirmação',
  verify_email_paragraph: 'O teu e-mail ainda não está confirmado. Pede um e-mail e abre a ligação que ele traz.',
};
