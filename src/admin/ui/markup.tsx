import DOMPurify from 'dompurify';
import { observer } from 'mobx-react-lite';
import type { Marked } from '#core/i18n/keys.ts';

/** A text of the system's own with markup in it. */
export const Markup = observer(({ text }: { text: Marked }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: it is made safe.
  <span dangerouslySetInnerHTML={{ __html: DOMPurify.sanitize(text, { ADD_ATTR: ['target'] }) }} />
));
