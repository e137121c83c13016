import './form-end.css';
import { Button } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { aboveBar } from './beside-bars.ts';
import { Unsaved, type UnsavedForm } from './unsaved.tsx';

interface FormEndProps {
  form: UnsavedForm;
  /** The text of the button, when the form does more than save. */
  submit?: string;
  isBusy?: boolean;
  isDisabled?: boolean;
  isReadOnly?: boolean;
  /** The form fills the page. */
  ofPage?: boolean;
  /** Further buttons. */
  children?: ReactNode;
}

/** The end of a form with the buttons for all of it. */
export const FormEnd = observer((props: FormEndProps) => {
  const { form, submit, isBusy, isDisabled, isReadOnly, ofPage, children } = props;
  return (
    <div ref={aboveBar} className={ofPage ? 'form-end of-page' : 'form-end'}>
      {children}
      {!isReadOnly && <Unsaved form={form} />}
      {!isReadOnly && (
        <Button type="submit" loading={isBusy} disabled={isDisabled}>
          {submit ?? i18n.__('admin_save_button')}
        </Button>
      )}
    </div>
  );
});

/** Removes the record of a form for good. Stands apart from the rest. */
export const DeleteButton = observer(({ id, onClick }: { id?: string; onClick(): void }) => (
  <Button id={id} variant="subtle" color="red" ml={-12} mr="auto" px={12} onClick={onClick}>
    {i18n.__('admin_delete_button')}
  </Button>
));
