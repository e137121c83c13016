export const common = {
  add: 'Add',
  admin_cancel_button: 'Cancel',
  admin_change_saved: 'Saved',
  admin_delete_button: 'Delete',
  admin_duplicate_button: 'Make a copy',
  admin_duplicate_confirmation_caption: 'Make a copy?',
  admin_duplicate_confirmation_text: 'You’ll get a copy of __what__ to change as you like.',
  admin_duplicate_what_application: 'this game type',
  admin_duplicate_what_theme: 'this theme',
  admin_nav_copy: 'copy',
  admin_save_button: 'Save',
} as const;
