import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { fontFamilies } from '#core/styles/font-families.ts';
import { addFontSheet } from '#ui/font-sheet.ts';

const families = Object.keys(fontFamilies);

/** Loads the fonts of the names in sight, and of each only the letters that its name needs. */
const loadNames = () =>
  addFontSheet({ family: families.join('|'), text: [...new Set(families.join(''))].sort().join('') });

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
    data={[...new Set([value, ...families])].sort()}
    value={value}
    onChange={family => family && onChange(family)}
    onDropdownOpen={loadNames}
    renderOption={({ option }) => <span style={{ fontFamily: `"${option.value}"` }}>{option.label}</span>}
  />
));
