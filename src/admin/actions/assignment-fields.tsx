import { observer } from 'mobx-react-lite';
import type { TextKey } from '#core/i18n/keys.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { useActionEditor } from './action-editor.ts';
import { defaultHeader } from './default-texts.ts';
import { Choice, Flag, type Option, TextsField } from './fields.tsx';
import { times, timeText } from './time-limits.ts';

/** The title above the assignment. Without it players read what kind of assignment it is. */
export const Title = observer(({ at = '' }: { at?: '' | `pages.${number}.` }) => {
  const { kind } = useActionEditor();
  const placeholder = defaultHeader(kind, clientState.get(editingLang) ?? '');
  return <TextsField name={`${at}title`} label="admin_question_header" placeholder={placeholder} maxLength={80} />;
});

export const opensDirect = <Flag name="openDirect" label="admin_open_direct" help="admin_open_direct_caption" />;

/** How an assignment comes to a team's attention. One that opens by itself needs no notice. */
export const Opening = observer(() => {
  const { form } = useActionEditor();
  return (
    <>
      {opensDirect}
      {!form.values.openDirect && <Flag name="silent" label="admin_silent" help="admin_silent_caption" />}
      <Flag name="nonClosable" label="admin_non_closable" help="admin_non_closable_caption" />
    </>
  );
});

const limits: readonly Option[] = [
  ['unlimited', 'admin_unlimited'],
  ...times(30, 45, 60, 90, 120, 180, 240, 300, 600, 900, 1200, 1800, 2700, 3600),
];

/** How long a team has for an assignment, from the moment it first opens it. */
export const TimeLimit = observer(({ label = 'admin_max_time' }: { label?: TextKey }) => {
  const { form } = useActionEditor();
  const limit = Number(form.values.timeoutLimit);
  // Imported games may have any number of seconds.
  const isUnusual = limit > 0 && !limits.some(([value]) => value === limit);
  return (
    <Choice
      name="timeoutLimit"
      label={label}
      options={isUnusual ? [...limits, [limit, () => timeText(limit)]] : limits}
    />
  );
});
