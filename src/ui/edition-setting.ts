import { useEffect, useState } from 'react';
import { getCustomAppKey } from './edition.ts';

/** A setting of the edition that runs here; nothing while it is on its way, or when the edition has none. */
export function useEditionSetting(key: string): unknown {
  const [value, setValue] = useState<unknown>();
  useEffect(() => {
    getCustomAppKey(key).then(setValue, () => undefined);
  }, [key]);
  return value;
}
