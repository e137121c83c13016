/*
 * Lets snow fall over the page and offers a card with a greeting, an optional donation link and a
 * switch for the snow. Two flags kept on the device steer it: one for the snow, one for the card.
 * The components read them while rendering and the buttons write them, so a change shows without
 * any state passed between them.
 */
import './let-it-snow.css';
import { observer } from 'mobx-react-lite';
import { openableAddress } from '#core/addresses.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { Icon } from '../icon.tsx';
import { Snowflakes } from './snowflakes.tsx';

/** People can switch off the snow, or the card, for good on this device. */
const hideSnow = stateKey<boolean>('hideSnow', { keep: 'device' });
/**
 * Independent of `hideSnow`: closing the card leaves the snow falling, and stopping the snow
 * leaves the card open.
 */
const hideSnowModal = stateKey<boolean>('hideSnowModal', { keep: 'device' });

/**
 * Shows nothing unless the settings give both a name and an address that `openableAddress`
 * accepts, so the card never has half a sentence.
 */
const Donation = observer(() => {
  const { name, url } = publicSettings().donation ?? {};
  const address = openableAddress(url);
  if (!name || !address) return null;
  return (
    <p>
      {i18n.__('temp_donation')}{' '}
      <a href={address} target="_blank" rel="noopener">
        {name}
      </a>
      .
    </p>
  );
});

/**
 * A closed card shrinks to a snowflake button that sets the flag back to false and so opens it
 * again.
 */
const Card = observer(() => {
  const snows = !clientState.get(hideSnow);
  const close = () => clientState.set(hideSnowModal, true);
  if (clientState.get(hideSnowModal)) {
    return (
      <button type="button" className="reopen" onClick={() => clientState.set(hideSnowModal, false)}>
        <Icon name="snowflake" size={28} label={fixed.letItSnow} />
      </button>
    );
  }
  // The background is a button so that a press beside the card closes it. It stays out of the tab
  // order and hidden from screen readers, which have the labelled close button.
  return (
    <>
      <button type="button" className="background" tabIndex={-1} aria-hidden="true" onClick={close} />
      <section className="card" role="dialog" aria-label={fixed.letItSnow}>
        <button type="button" className="close" onClick={close}>
          <Icon name="close" size={30} label={i18n.__('close')} />
        </button>
        <img className="picture" src="/images/christmas-card-final.png" alt="" />
        <div className="bar">
          <Donation />
          <label>
            {fixed.letItSnow}
            <input
              type="checkbox"
              role="switch"
              checked={snows}
              aria-checked={snows}
              onChange={({ currentTarget }) => clientState.set(hideSnow, !currentTarget.checked)}
            />
          </label>
        </div>
      </section>
    </>
  );
});

/** Snow for a season, with a greeting card; `app`: the snow alone. */
export default observer(function LetItSnow({ app = false }: { app?: boolean }) {
  return (
    <>
      {!clientState.get(hideSnow) && <Snowflakes />}
      {!app && (
        <div className="snowCard">
          <Card />
        </div>
      )}
    </>
  );
});
