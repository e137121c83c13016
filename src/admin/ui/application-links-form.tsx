/*
 * Shows links as rows of an address and a label, and checks them in the language that shows. The
 * form keeps no state: typing, adding and removing each build a new list from `links` and hand it
 * to `updateCallback`, whose owner must pass it back before the fields show it. `hasWrongLink`
 * uses the same two checks as the error texts of the rows, so what it reports is what `showErrors`
 * marks.
 */
import './application-links-form.css';
import { Button, Text, TextInput } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import X from 'lucide-react/icons/x';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { LanguageCode } from '#core/i18n/text-languages.ts';
import { matchesPattern } from '#core/patterns.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';

/** A link as far as it has been filled in. */
type DraftLink = Partial<LinkEntry>;

/**
 * An address that is absent in this language is tested as an empty text, even where another
 * language has one.
 */
const isAddressWrong = ({ url }: DraftLink, language: LanguageCode) => !matchesPattern('URL', url?.[language] ?? '');
/**
 * This asks whether `url` exists at all, not in this language: a new row `{}` lacks no label yet,
 * but one whose address was typed and cleared again, as `{ url: { en: '' } }`, still needs one.
 */
const isLabelMissing = ({ url, key }: DraftLink, language: LanguageCode) => !!url && !key?.[language];

/** Whether a link can't be saved as it stands in the language that shows. */
export const hasWrongLink = (links: readonly DraftLink[], language: LanguageCode): boolean =>
  links.some(link => isAddressWrong(link, language) || isLabelMissing(link, language));

interface AdminApplicationLinksFormProps {
  links: readonly DraftLink[];
  /** The language that shows. */
  lang: LanguageCode;
  /** Existing links alone can be changed. */
  rollOutMode?: boolean;
  /** A save was stopped by wrong links: says what is wrong. */
  showErrors?: boolean;
  /**
   * Gets the whole new list, which may hold unfinished links such as `{}`.
   */
  updateCallback(links: DraftLink[]): void;
}

/** Links with a button each, in one language at a time. */
export const AdminApplicationLinksForm = observer((props: AdminApplicationLinksFormProps) => {
  const { links, lang, rollOutMode, showErrors, updateCallback } = props;
  // Spreading keeps the other languages, and also works where the field doesn't exist yet: typing
  // "x" in `de` turns `{ url: { en: 'a' } }` into `{ url: { en: 'a', de: 'x' } }`, and `{}` into
  // `{ url: { de: 'x' } }`.
  const change = (row: number, field: keyof LinkEntry, text: string) =>
    updateCallback(links.map((link, i) => (i === row ? { ...link, [field]: { ...link[field], [lang]: text } } : link)));

  // Rows are known by their position alone, in keys, changes and removal. `rollOutMode` takes away
  // only the button that adds a link.
  return (
    <div className="application-links">
      {links.length > 0 && (
        <div className="head" aria-hidden>
          <Text fz="sm">{i18n.__('admin_gametype_linkurl')}</Text>
          <Text fz="sm">{i18n.__('admin_gametype_linktext')}</Text>
        </div>
      )}
      {links.map((link, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: links have nothing else that stays.
        <div key={row}>
          <TextInput
            aria-label={`${i18n.__('admin_gametype_linkurl')} ${row + 1}`}
            placeholder="https://"
            inputMode="url"
            required
            value={link.url?.[lang] ?? ''}
            error={showErrors && isAddressWrong(link, lang) && i18n.__('admin_link_URL_error_text')}
            onChange={({ currentTarget }) => change(row, 'url', currentTarget.value)}
          />
          <TextInput
            aria-label={`${i18n.__('admin_gametype_linktext')} ${row + 1}`}
            placeholder={link.url && i18n.__('admin_gametype_linktext')}
            required
            disabled={!link.url}
            value={link.key?.[lang] ?? ''}
            error={showErrors && isLabelMissing(link, lang) && i18n.__('admin_choicepicker_option_error_label')}
            onChange={({ currentTarget }) => change(row, 'key', currentTarget.value)}
          />
          <SignButton
            label={`${i18n.__('admin_delete_button')}: ${link.key?.[lang] || row + 1}`}
            sign={X}
            radius="xl"
            onClick={() => updateCallback(links.filter((_, i) => i !== row))}
          />
        </div>
      ))}
      {!rollOutMode && (
        <Button
          variant="light"
          size="xs"
          leftSection={<Plus size={16} aria-hidden />}
          style={{ alignSelf: 'start' }}
          onClick={() => updateCallback([...links, {}])}
        >
          {i18n.__('admin_gametype_add_link')}
        </Button>
      )}
    </div>
  );
});
