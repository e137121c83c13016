export const trackers = {
  admin_ar_convert_failed: '__name__ could not be converted: __reason__',
  admin_ar_delete_confirmation_caption: 'Delete this tracker?',
  admin_ar_delete_confirmation_message: 'It can’t be brought back.',
  admin_ar_in_use: 'An action of “__event__” in “__gameType__” still uses this tracker. Remove it there first.',
  admin_ar_in_use_at: '“__place__” still shows this tracker, in an action of “__event__”. Remove it there first.',
  admin_ar_name_caption: 'Name',
  admin_ar_name_error_text: 'Use letters, digits, spaces, hyphens and underscores.',
  admin_ar_name_placeholder: 'Town hall',
  admin_ar_name_taken: 'There is a tracker with this name already. Choose another one.',
  admin_ar_overview_help_body:
    'A tracker is a picture that phones recognise: a poster, a sign, a painting. In an action you place a picture of your own on top of it. The stars say how well phones find it. <strong>Many details all over the picture</strong> help; smooth areas, repeating patterns and reflections don’t.',
  admin_ar_overview_help_caption: 'What makes a good tracker?',
  admin_ar_quality: '__rating__ of 3 stars',
  admin_ar_tracking_image_file_select_button: 'Choose picture',
  admin_ar_tracking_image_label: 'Picture to recognise',
  admin_ar_type_caption: 'Kind',
  admin_ar_unfinished:
    'The tracker is saved, but phones can’t recognise it yet: __reason__. Try again with the button above the trackers.',
} as const;
