import type { agreement as keys } from '#core/i18n/en/office/agreement.ts';

export const agreement: Record<keyof typeof keys, string> = {
  admin_processing_agreement_accept_button: 'Accepteren',
  admin_processing_agreement_accept_checkbox_label: 'Ik accepteer de overeenkomst namens __appName__.',
  admin_processing_agreement_accept_error: 'Zet een vinkje om de overeenkomst te accepteren.',
  admin_processing_agreement_allready_signed: 'Je hoeft niets te ondertekenen: je verwerkersovereenkomst is in orde.',
  admin_processing_agreement_back_to_admin: 'Naar de backoffice',
  admin_processing_agreement_caption: 'Verwerkersovereenkomst',
  admin_processing_agreement_confirmation_paragraph: 'Bedankt. De verwerkersovereenkomst is ondertekend.',
  admin_processing_agreement_name_caption: 'Je naam',
  admin_processing_agreement_name_error: 'Vul je naam in.',
  admin_processing_agreement_name_placeholder: 'Voor- en achternaam',
  admin_processing_agreement_paragraph:
    'Je spelers vertrouwen je hun namen, foto’s en posities toe, en jij vertrouwt ons toe dat we er goed mee omgaan. In de verwerkersovereenkomst staat hoe we dat doen. Lees hem en accepteer hem namens je bedrijf.',
  admin_processing_agreement_view_button: 'De overeenkomst lezen',
};
