import './form.css';
import { observer } from 'mobx-react-lite';
import {
  createContext,
  type FormEvent,
  type InputHTMLAttributes,
  type ReactNode,
  useContext,
  useId,
  useState,
} from 'react';
import { applyText } from '#core/colour-classes.ts';
import { matchesPattern, type PatternName } from '#core/patterns.ts';
import { playerTheme } from './current-theme.ts';
import { userIsInRole } from './rights.ts';

/** A field as it stands when its form is sent. */
export interface FilledField {
  name: string;
  value: string;
  required: boolean;
  /** The pattern that the value must match. */
  pattern?: PatternName;
  /** The name of the field that must hold the same value. */
  equalTo?: string;
}

/** The names of the fields that break their rules. */
export const invalidFields = (fields: readonly FilledField[]): string[] =>
  fields
    .filter(({ value, required, pattern, equalTo }) =>
      value === ''
        ? required
        : (pattern && !matchesPattern(pattern, value)) ||
          (equalTo && fields.find(({ name }) => name === equalTo)?.value !== value),
    )
    .map(({ name }) => name);

const InvalidFields = createContext<readonly string[]>([]);

interface FormProps {
  /** Gets the values by the names of their fields. */
  onValid(values: Record<string, string>): unknown;
  children: ReactNode;
}

/** A form that is checked when it is sent, not while somebody types. The first wrong field gets the focus. */
export const Form = observer(({ onValid, children }: FormProps) => {
  const [invalid, setInvalid] = useState<readonly string[]>([]);
  const send = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const inputs = [...event.currentTarget.elements].filter(
      (element): element is HTMLInputElement => element instanceof HTMLInputElement && !!element.name,
    );
    const fields = inputs.map(({ name, value, required, dataset }) => ({ ...dataset, name, value, required }));
    const wrong = invalidFields(fields);
    setInvalid(wrong);
    if (wrong.length) inputs.find(({ name }) => name === wrong[0])?.focus();
    else onValid(Object.fromEntries(fields.map(({ name, value }) => [name, value])));
  };
  return (
    <InvalidFields value={invalid}>
      <form noValidate onSubmit={send}>
        {children}
      </form>
    </InvalidFields>
  );
});

interface FieldProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'pattern'> {
  name: string;
  caption: ReactNode;
  /** The text under the field when its value is wrong. */
  error: string;
  pattern?: PatternName;
  equalTo?: string;
}

/** The colours of errors: players see them in those of their game. */
function errorColours() {
  const theme = userIsInRole('group') ? playerTheme() : undefined;
  return {
    caption: applyText(theme?.validationError),
    line: `${theme?.validationError ?? ''} ${applyText(theme?.textValidationError)}`,
  };
}

/** A captioned input of a `Form`. */
export const Field = observer(({ caption, error, pattern, equalTo, ...input }: FieldProps) => {
  const id = useId();
  const isWrong = useContext(InvalidFields).includes(input.name);
  const colours = isWrong ? errorColours() : undefined;
  return (
    <div className={isWrong ? 'field error' : 'field'}>
      <label htmlFor={id} className={colours?.caption}>
        {caption}
      </label>
      <input
        id={id}
        {...input}
        data-pattern={pattern}
        data-equal-to={equalTo}
        aria-invalid={isWrong}
        aria-describedby={isWrong ? `${id}-error` : undefined}
      />
      {isWrong && (
        <small id={`${id}-error`} className={`error ${colours?.line}`}>
          {error}
        </small>
      )}
    </div>
  );
});
