export const agreement = {
  admin_processing_agreement_accept_button: 'Accept',
  admin_processing_agreement_accept_checkbox_label: 'I accept the agreement on behalf of __appName__.',
  admin_processing_agreement_accept_error: 'Tick the box to accept the agreement.',
  admin_processing_agreement_allready_signed: 'There’s nothing to sign: your data-processing agreement is in order.',
  admin_processing_agreement_back_to_admin: 'To the back office',
  admin_processing_agreement_caption: 'Data-processing agreement',
  admin_processing_agreement_confirmation_paragraph: 'Thank you. The data-processing agreement is signed.',
  admin_processing_agreement_name_caption: 'Your name',
  admin_processing_agreement_name_error: 'Enter your name.',
  admin_processing_agreement_name_placeholder: 'First and last name',
  admin_processing_agreement_paragraph:
    'Your players trust you with their names, photos and positions, and you trust us to handle them. The data-processing agreement says how we do that. Please read it and accept it for your company.',
  admin_processing_agreement_view_button: 'Read the agreement',
} as const;
