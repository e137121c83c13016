import { Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { fieldTranslate, fieldTranslateByPriority } from '#ui/field-texts.ts';

interface ListedNameProps {
  record: object;
  /** The field with its name in each language. */
  field: string;
}

/** A record's name in the language that is edited. Where that is missing, another language stands in, and it shows. */
export const ListedName = observer(({ record, field }: ListedNameProps) => {
  const name = fieldTranslate(record, field);
  return (
    // As a block it is cut wherever it stands, also within a button.
    <Text span display="block" truncate {...(!name && { c: 'red', opacity: 0.3 })}>
      {name || fieldTranslateByPriority(record, field)}
    </Text>
  );
});
