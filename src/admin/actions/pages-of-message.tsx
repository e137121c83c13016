import { Button, Group, Pagination, Paper, Stack } from '@mantine/core';
import FilePlus from 'lucide-react/icons/file-plus';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { Fragment, useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Page } from '#model/content/actions.ts';
import { highestNumber } from '#model/content/page-numbers.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useActionEditor } from './action-editor.ts';
import { Title } from './assignment-fields.tsx';
import { TextsField } from './fields.tsx';
import { MediaSection } from './media/media-section.tsx';
import { Link } from './message-fields.tsx';
import { type EditedPages, withNewPage, withoutPage } from './message-pages.ts';

const nameOf = (page: number) => i18n.__('admin_page_number', { number: page + 1 });

/** The edited page, by its number: it stays the edited one wherever others move it. Without it the next one shows. */
function useEditedPage(pages: readonly Page[]) {
  const [chosen, choose] = useState({ place: 0, number: pages[0]?.page });
  const found = pages.findIndex(({ page }) => page === chosen.number);
  const current = found < 0 ? Math.min(chosen.place, pages.length - 1) : found;
  const [place, number] = [Math.max(current, 0), pages[current]?.page];
  if (place !== chosen.place || number !== chosen.number) choose({ place, number });
  return { current, number, choose };
}

/**
 * A message that players read page by page, edited in the same way. A stored one is saved with each page that comes or
 * goes, so that the new page can have media at once.
 */
export const PagesOfMessage = observer(() => {
  const { action, form, save, isReadOnly } = useActionEditor();
  const [isPlacing, setPlacing] = useState(false);
  const [lastUsed, setLastUsed] = useState(0);
  const pages = form.values.pages ?? [];
  if (highestNumber(pages) > lastUsed) setLastUsed(highestNumber(pages));
  const { current, number, choose } = useEditedPage(pages);
  /** The pages as they are by now: others may have changed them while a dialog was open. */
  const edited = (): EditedPages => {
    const { pages = [] } = form.getValues();
    return { pages, current: pages.findIndex(({ page }) => page === number) };
  };

  const change = (changed: EditedPages) => {
    choose({ place: changed.current, number: changed.pages[changed.current]?.page });
    form.setFieldValue('pages', [...changed.pages]);
    form.clearErrors();
    if (action) void save();
  };
  const add = (place: 'after' | 'end') => {
    setPlacing(false);
    change(withNewPage(edited(), place, lastUsed));
  };
  const remove = async () => {
    const isWanted = await isSure(i18n.__('admin_delete_confirmation', { what: nameOf(current) }));
    if (isWanted && edited().current >= 0) change(withoutPage(edited()));
  };

  return (
    <Paper withBorder p="sm">
      <Stack gap="sm">
        <Group justify="space-between" gap="xs">
          <Pagination
            size="sm"
            total={pages.length}
            value={current + 1}
            onChange={count => choose({ place: count - 1, number: pages[count - 1]?.page })}
            withControls={false}
            getItemProps={count => ({ 'aria-label': nameOf(count - 1) })}
          />
          {!isReadOnly && (
            <Group gap="xs" ml="auto">
              {/* Without any page a team could never confirm the message. */}
              {pages.length > 1 && (
                <SignButton
                  label={`${i18n.__('admin_delete_button')}: ${nameOf(current)}`}
                  sign={Trash}
                  variant="subtle"
                  color="red"
                  onClick={() => void remove()}
                />
              )}
              <Button
                variant="default"
                size="xs"
                leftSection={<FilePlus size={16} aria-hidden />}
                onClick={() => (current < pages.length - 1 ? setPlacing(true) : add('end'))}
              >
                {i18n.__('admin_page_add')}
              </Button>
            </Group>
          )}
        </Group>
        {pages[current] && (
          // An author who writes on a page that others remove doesn't go on in the next one.
          <Fragment key={number}>
            <Title at={`pages.${current}.`} />
            <TextsField name={`pages.${current}.message`} label="message" long />
            <Link at={`pages.${current}.`} />
            <MediaSection pageNumber={number} />
          </Fragment>
        )}
      </Stack>
      <KeptDialog title={i18n.__('admin_page_add_location')} isOpen={isPlacing} close={() => setPlacing(false)}>
        <Group justify="flex-end">
          <Button variant="default" onClick={() => add('after')}>
            {i18n.__('admin_page_add_after')}
          </Button>
          <Button onClick={() => add('end')}>{i18n.__('admin_page_add_end')}</Button>
        </Group>
      </KeptDialog>
    </Paper>
  );
});
