import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  admin_rollout_group_access_code_caption: 'Zugangscode',
  admin_rollout_group_host_access_code_caption: 'Code für die Spielleitung',
  admin_rollout_group_username_caption: 'Benutzername',
  download_logs_answer: 'Antwort',
  download_logs_answers_sheet: 'Antworten',
  download_logs_correct: 'Richtig',
  download_logs_question: 'Frage',
  download_logs_result: 'Was geschah',
  download_logs_steps_sheet: 'Live-Protokoll',
  download_logs_team: 'Team',
  download_logs_time: 'Zeit (UTC)',
  download_logs_trigger: 'Trigger',
  groups_name_taken_error: 'Es gibt schon eine Gruppe mit diesem Namen. Wählen Sie einen anderen.',
};
