import DOMPurify from 'dompurify';

/** A text of ours with markup in it. What authors have named can't run there. */
export const Markup = ({ children }: { children: string }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: it is made safe.
  <span dangerouslySetInnerHTML={{ __html: DOMPurify.sanitize(children, { ADD_ATTR: ['target'] }) }} />
);
