import type { ActionValues } from './action-values.ts';

/**
 * An older message as one of the two kinds that took its place. One that is confirmed becomes a message of pages, and
 * its text and media the first page.
 */
export function asNewerMessage(values: ActionValues): ActionValues {
  if (!values.readConfirm) return { ...values, actionType: 'sendchatmessage' };
  const { title, message, linkUrl, linkText, soundConfig } = values;
  const { image, images, sound, video, ar, arButton, vr, vrButton } = values;
  const media = { image, images, sound, video, ar, arButton, vr, vrButton };
  const page = { page: 1, title, message, linkUrl, linkText, soundConfig, ...media };
  return { ...values, actionType: 'sendassignmentmessage', pages: [page] };
}
