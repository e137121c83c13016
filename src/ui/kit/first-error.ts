import type { UseFormReturnType } from '@mantine/form';

/** Takes people to the first field that is wrong: pass it to `onSubmit` for what to do when the form isn't valid. */
export const focusFirstError =
  <Values extends Record<string, unknown>>(form: Pick<UseFormReturnType<Values>, 'getInputNode'>) =>
  (errors: Record<string, unknown>): void => {
    const [first] = Object.keys(errors);
    if (first) form.getInputNode(first)?.focus();
  };
