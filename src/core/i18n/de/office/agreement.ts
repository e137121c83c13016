import type { agreement as keys } from '#core/i18n/en/office/agreement.ts';

export const agreement: Record<keyof typeof keys, string> = {
  admin_processing_agreement_accept_button: 'Annehmen',
  admin_processing_agreement_accept_checkbox_label: 'Ich nehme den Vertrag im Namen von __appName__ an.',
  admin_processing_agreement_accept_error: 'Setzen Sie den Haken, um den Vertrag anzunehmen.',
  admin_processing_agreement_allready_signed:
    'Es gibt nichts zu unterschreiben: Ihr Vertrag zur Auftragsverarbeitung ist in Ordnung.',
  admin_processing_agreement_back_to_admin: 'Zum Backoffice',
  admin_processing_agreement_caption: 'Vertrag zur Auftragsverarbeitung',
  admin_processing_agreement_confirmation_paragraph:
    'Vielen Dank. Der Vertrag zur Auftragsverarbeitung ist unterschrieben.',
  admin_processing_agreement_name_caption: 'Ihr Name',
  admin_processing_agreement_name_error: 'Geben Sie Ihren Namen ein.',
  admin_processing_agreement_name_placeholder: 'Vor- und Nachname',
  admin_processing_agreement_paragraph:
    'Ihre Spieler vertrauen Ihnen Namen, Fotos und Positionen an, und Sie vertrauen uns, dass wir gut damit umgehen. Wie wir das tun, steht im Vertrag zur Auftragsverarbeitung. Bitte lesen Sie ihn und nehmen Sie ihn für Ihr Unternehmen an.',
  admin_processing_agreement_view_button: 'Vertrag lesen',
};
