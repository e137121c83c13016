import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '#ui/icon.tsx';
import { Button } from '../ui/button.tsx';
import { useTheme } from '../ui/theme.ts';
import type { AnswerFormProps } from './answer-form.tsx';

/** Confirms a message. */
export const ReadConfirm = observer(({ disabled, sent, continueText, submitEvent }: AnswerFormProps) => (
  <Button className="readConfirm" disabled={disabled} aria-busy={!!sent} onClick={() => submitEvent({ confirm: true })}>
    {continueText ?? i18n.__('player_assignments_message_read_buttontext')}
  </Button>
));

/** Turns the pages of a message. Once all have been seen it can be confirmed from each of them. */
export const Pagination = observer(({ disabled, sent, continueText, paging, submitEvent }: AnswerFormProps) => {
  const { currentPage, pages, lastReached, previousPage, nextPage } = paging;
  const number = currentPage + 2;
  const nextText = i18n.__('player_assignments_message_next_page_buttontext', { number });
  return (
    <div className="pagination" style={themeProvider.primaryButton(useTheme())}>
      {currentPage > 0 && (
        <button type="button" aria-label={`${i18n.__('back_linktext')} ${currentPage}`} onClick={previousPage}>
          <Icon name="back" />
          <span>{currentPage}</span>
        </button>
      )}
      {lastReached && (
        <button
          type="button"
          className="confirm"
          disabled={disabled}
          aria-busy={!!sent}
          onClick={() => submitEvent({ confirm: true })}
        >
          {continueText ?? i18n.__('player_assignments_message_read_buttontext')}
        </button>
      )}
      {currentPage + 1 < pages && (
        <button type="button" className={lastReached ? '' : 'onward'} aria-label={nextText} onClick={nextPage}>
          <span>{lastReached ? number : nextText}</span>
          <Icon name="next" />
        </button>
      )}
    </div>
  );
});

/** Long messages have pages; one without any can't be confirmed. */
export const PagedMessage = observer((props: AnswerFormProps) =>
  props.paging.pages > 1 ? <Pagination {...props} /> : <ReadConfirm {...props} />,
);
