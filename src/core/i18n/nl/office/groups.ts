import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  admin_rollout_group_access_code_caption: 'Toegangscode',
  admin_rollout_group_host_access_code_caption: 'Code voor de spelleider',
  admin_rollout_group_username_caption: 'Gebruikersnaam',
  download_logs_answer: 'Antwoord',
  download_logs_answers_sheet: 'Antwoorden',
  download_logs_correct: 'Goed',
  download_logs_question: 'Vraag',
  download_logs_result: 'Wat er gebeurde',
  download_logs_steps_sheet: 'Livelog',
  download_logs_team: 'Team',
  download_logs_time: 'Tijd (UTC)',
  download_logs_trigger: 'Trigger',
  groups_name_taken_error: 'Er is al een groep met deze naam. Kies een andere.',
};
