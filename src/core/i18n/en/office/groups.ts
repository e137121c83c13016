export const groups = {
  admin_rollout_group_access_code_caption: 'Access code',
  admin_rollout_group_host_access_code_caption: 'Host code',
  admin_rollout_group_username_caption: 'User name',
  groups_name_taken_error: 'There’s already a group with this name. Choose another one.',
} as const;
