import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { addFontSheet } from '#ui/font-sheet.ts';
import { fontFamilies } from './font-families.ts';

/** Each family is fetched when its name comes into sight, and of it only what the names need. */
const loadNames = () =>
  addFontSheet({ family: fontFamilies.join('|'), text: [...new Set(fontFamilies.join(''))].sort().join('') });

interface FontPickerProps {
  label: string;
  value: string;
  onChange(family: string): void;
}

/** Chooses a family of the web-font service by its name, written in itself. */
export const FontPicker = observer(({ label, value, onChange }: FontPickerProps) => (
  <Select
    label={label}
    searchable
    allowDeselect={false}
    data={[...new Set([value, ...fontFamilies])].sort()}
    value={value}
    onChange={family => family && onChange(family)}
    onDropdownOpen={loadNames}
    renderOption={({ option }) => <span style={{ fontFamily: `"${option.value}"` }}>{option.label}</span>}
  />
));
