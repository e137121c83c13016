import Check from 'lucide-react/icons/check';
import X from 'lucide-react/icons/x';
import { observer } from 'mobx-react-lite';

interface YesNoProps {
  value: boolean;
  /** Classes that colour the signs for yes and for no. */
  colours?: readonly [yes: string, no: string];
}

/** A flag as a sign. */
export const YesNo = observer(({ value, colours = ['green-text', 'red-text'] }: YesNoProps) => {
  const Sign = value ? Check : X;
  return (
    <Sign
      size={20}
      strokeWidth={3}
      className={value ? colours[0] : colours[1]}
      role="img"
      aria-label={value ? '✓' : '✗'}
    />
  );
});
