import '#core/styles/primary-button.css';
import { Component, type ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { StatusMessage } from './status-message.tsx';

interface PageBoundaryProps {
  /** The name of the page: another one gets another chance. */
  page: string;
  children: ReactNode;
}

/** Keeps the application alive when a page can't be drawn, and shows ways on. */
export class PageBoundary extends Component<PageBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidUpdate({ page }: PageBoundaryProps) {
    if (this.state.hasFailed && page !== this.props.page) this.setState({ hasFailed: false });
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <StatusMessage caption={i18n.__('page_failed_caption')} text={i18n.__('page_failed_text')}>
        <button
          type="button"
          className="primaryButton"
          style={themeProvider.primaryButton(null)}
          onClick={() => this.setState({ hasFailed: false })}
        >
          {i18n.__('page_retry_linktext')}
        </button>
        {/* The link loads the application anew, whatever state it is in. */}
        <a className="primaryButton" style={themeProvider.tertiaryButton(null)} href="/" target="_self">
          {i18n.__('page_start_linktext')}
        </a>
      </StatusMessage>
    );
  }
}
