import DOMPurify from 'dompurify';
import { observer } from 'mobx-react-lite';

/** A text of ours with markup in it. What authors have named can't run there. */
export const Markup = observer(({ children }: { children: string }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: it is made safe.
  <span dangerouslySetInnerHTML={{ __html: DOMPurify.sanitize(children, { ADD_ATTR: ['target'] }) }} />
));
