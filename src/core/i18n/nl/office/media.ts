import type { media as keys } from '#core/i18n/en/office/media.ts';

export const media: Record<keyof typeof keys, string> = {
  admin_ar_deleted: 'AR verwijderd',
  admin_ar_saved: 'AR opgeslagen',
  admin_image_deleted: 'Afbeelding verwijderd',
  admin_image_saved: 'Afbeelding opgeslagen',
  admin_most_games_today:
    'Er zijn vandaag zoveel spellen en groepen voor je gemaakt als op één dag kan. Ga morgen verder.',
  admin_most_records_today: 'Je hebt vandaag zoveel tekst opgeslagen als op één dag kan. Ga morgen verder.',
  admin_most_speech_today: 'Er zijn vandaag zoveel teksten voor je ingesproken als op één dag kan. Ga morgen verder.',
  admin_most_uploads_today: 'Je hebt vandaag zoveel geüpload als op één dag kan. Ga morgen verder.',
  admin_sound_deleted: 'Geluid verwijderd',
  admin_sound_saved: 'Geluid opgeslagen',
  admin_video_deleted: 'Video verwijderd',
  admin_video_saved: 'Video opgeslagen',
  admin_vr_deleted: '360°-afbeelding verwijderd',
  admin_vr_saved: '360°-afbeelding opgeslagen',
};
