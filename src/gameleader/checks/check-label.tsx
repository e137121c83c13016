import './check-label.css';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { useConsole } from '../console.ts';
import { sentAt } from './check-rules.ts';
import { type OpenCheck, sinceWhen } from './open-validations.ts';

/** The team that gave an answer, and since when that waits. */
export const CheckLabel = observer(({ item: { teamName, userAction } }: { item: OpenCheck }) => (
  <span className={`check-label ${inColours(useConsole().theme, 'labelBackground', 'textLabel')}`}>
    {teamName}@ {sentAt(sinceWhen(userAction))}
  </span>
));
