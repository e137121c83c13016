export const groups = {
  groups_name_taken_error: 'There’s already a group with this name. Choose another one.',
} as const;
