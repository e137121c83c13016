export const media = {
  admin_ar_deleted: 'AR removed',
  admin_ar_saved: 'AR saved',
  admin_image_deleted: 'Picture removed',
  admin_image_saved: 'Picture saved',
  admin_most_speech_today: 'As many texts were spoken for you today as one day allows. Go on tomorrow.',
  admin_most_uploads_today: 'You have uploaded as much today as one day allows. Go on tomorrow.',
  admin_sound_deleted: 'Sound removed',
  admin_sound_saved: 'Sound saved',
  admin_video_deleted: 'Video removed',
  admin_video_saved: 'Video saved',
  admin_vr_deleted: '360° picture removed',
  admin_vr_saved: '360° picture saved',
} as const;
