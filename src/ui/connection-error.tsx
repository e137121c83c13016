import './connection-error.css';
import { observer } from 'mobx-react-lite';
import { applyStroke, applyText } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { theme } from './current-theme.ts';
import { Icon } from './icon.tsx';
import { Loading } from './loading.tsx';

/** Whether the connection to the server is lost, and the page has not closed it by itself. */
export function connectionError(): boolean {
  const { status, nextTry } = pageClient().connection;
  return status !== 'connected' && !(status === 'offline' && !nextTry);
}

/** The bar that a frame shows while the connection is lost. */
export const ConnectionError = observer(() => {
  const { connection } = pageClient();
  if (!connectionError()) return null;
  const look = theme();
  return (
    <div className={`connectionError ${look?.alertError ?? ''} ${applyText(look?.textAlert)}`} role="alert">
      <Icon name="alert" />
      <span>{i18n.__('connection_error')}</span>
      {connection.status === 'connecting' && <Loading size="small" color={applyStroke(look?.textAlert)} />}
      <button id="reconnect" type="button" onClick={() => connection.reconnect()}>
        <Icon name="refresh" label={i18n.__('connection_retry')} />
      </button>
    </div>
  );
});
