import type { media as keys } from '#core/i18n/en/office/media.ts';

export const media: Record<keyof typeof keys, string> = {
  admin_ar_deleted: 'AR entfernt',
  admin_ar_saved: 'AR gespeichert',
  admin_image_deleted: 'Bild entfernt',
  admin_image_saved: 'Bild gespeichert',
  admin_most_games_today:
    'Heute wurden für Sie so viele Spiele und Gruppen angelegt, wie an einem Tag möglich ist. Machen Sie morgen weiter.',
  admin_most_records_today:
    'Sie haben heute so viel Text gespeichert, wie an einem Tag möglich ist. Machen Sie morgen weiter.',
  admin_most_speech_today:
    'Heute wurden für Sie so viele Texte gesprochen, wie an einem Tag möglich ist. Machen Sie morgen weiter.',
  admin_most_uploads_today:
    'Sie haben heute so viel hochgeladen, wie an einem Tag möglich ist. Machen Sie morgen weiter.',
  admin_sound_deleted: 'Ton entfernt',
  admin_sound_saved: 'Ton gespeichert',
  admin_video_deleted: 'Video entfernt',
  admin_video_saved: 'Video gespeichert',
  admin_vr_deleted: '360°-Bild entfernt',
  admin_vr_saved: '360°-Bild gespeichert',
};
