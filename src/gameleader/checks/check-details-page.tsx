import './check-details-page.css';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { currentPage } from '#ui/navigation.ts';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';
import { PageBody } from '../ui/page-body.tsx';
import { GameleaderImage, GameleaderVideo, mediaAddress, ShareMediaBox } from './answer-media.tsx';
import { CheckLabel } from './check-label.tsx';
import { GameleaderChecksBody } from './check-text.tsx';
import { keyOf } from './open-validations.ts';
import { GameleaderChecksInputs } from './verdict-block.tsx';

/** The page on which one photo or video is judged. */
export default observer(function GameleaderChecksDetails() {
  const console = useConsole();
  const { openValidations, theme } = console;
  const { _team, _event } = currentPage().params;
  const place = openValidations.findIndex(check => check.teamId === _team && keyOf(check) === _event);
  const item = openValidations[place];
  useEffect(() => {
    if (place >= 0) console.lookedAt = place;
  }, [console, place]);
  if (!item) {
    return (
      <PageBody>
        <p className="page-empty">{i18n.__('gameleader_checks_judged_already')}</p>
      </PageBody>
    );
  }
  const address = mediaAddress(item.data ?? {});
  return (
    <PageBody wide>
      <ItemCard>
        <div className="check-details">
          {item.data?.photoId ? <GameleaderImage image={address} /> : <GameleaderVideo video={address} theme={theme} />}
          <div>
            <CheckLabel item={item} />
            <GameleaderChecksBody item={item} />
            {address && <ShareMediaBox url={address} theme={theme} />}
            <GameleaderChecksInputs item={item} />
          </div>
        </div>
      </ItemCard>
    </PageBody>
  );
});
