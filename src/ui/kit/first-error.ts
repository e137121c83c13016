import type { UseFormReturnType } from '@mantine/form';

/** Takes people to the first field that is wrong: pass it to `onSubmit` for what to do when the form isn't valid. */
export const focusFirstError =
  <Values extends Record<string, unknown>>(form: Pick<UseFormReturnType<Values>, 'getInputNode'>) =>
  (errors: Record<string, unknown>): void => {
    const [first] = Object.keys(errors);
    const field = first && form.getInputNode(first);
    if (!field) return;
    // The field comes to the middle, where neither a page's head nor a dialog's covers it.
    field.scrollIntoView({ block: 'center' });
    field.focus({ preventScroll: true });
  };
