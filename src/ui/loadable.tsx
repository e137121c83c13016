import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ComponentType, type FunctionComponent, useEffect, useState } from 'react';
import { loadPatiently } from '#platform/client/load-patiently.ts';

interface LoadableOptions {
  /** Takes the part's place until it is here. */
  waiting?: ComponentType;
  /** Fails the content around it when the line doesn't mend; without this it goes on trying. */
  givesUp?: boolean;
}

export interface Loadable<Props> extends FunctionComponent<Props> {
  /** Loads the part before it shows, and ends when it is here. */
  prepare(): Promise<void>;
}

const underWay = observable.box(0);
const count = (change: number) => runInAction(() => underWay.set(underWay.get() + change));

/** Whether any part is on its way, also one that loads before it shows. Observed. */
export const isAnyLoading = (): boolean => underWay.get() > 0;

/**
 * A part of the application with a file of its own. React's `lazy` and `use` won't do: when something else changes in
 * the moment in which a part arrives, their loader can stay for good.
 */
export function loadable<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  { waiting: Waiting, givesUp = false }: LoadableOptions = {},
): Loadable<Props> {
  const part = observable.box<ComponentType<Props>>(undefined, { deep: false });
  let loading: Promise<void> | undefined;

  let places = 0;

  const begin = async (): Promise<void> => {
    count(1);
    try {
      const { default: loaded } = await loadPatiently(load, { isWanted: () => places > 0, givesUp });
      runInAction(() => part.set(loaded));
    } finally {
      count(-1);
      // A page that wants the part after a failure gets a new try.
      loading = undefined;
    }
  };
  const prepare = async () => {
    if (part.get()) return;
    loading ??= begin();
    await loading;
  };

  const Shown = observer((props: Props) => {
    const Part = part.get();
    const [failure, setFailure] = useState<{ error: unknown }>();
    useEffect(() => {
      places++;
      prepare().catch(error => setFailure({ error }));
      return () => void places--;
    }, []);
    if (Part) return <Part {...props} />;
    if (failure) throw failure.error;
    return Waiting && <Waiting />;
  });
  return Object.assign(Shown, { prepare });
}
