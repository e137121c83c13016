import '#core/styles/primary-button.css';
import { Component, type ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { PartMissing } from '#platform/client/load-patiently.ts';
import { loadAnewInReach } from '#platform/client/page.ts';
import { StatusMessage } from './status-message.tsx';

interface PageBoundaryProps {
  /** The name of the page: another one gets another chance. */
  page: string;
  children: ReactNode;
}

/** Keeps the application alive when a page can't be drawn, and shows ways on. */
export class PageBoundary extends Component<PageBoundaryProps, { failure?: unknown; hasFailed: boolean }> {
  override state = { hasFailed: false, failure: undefined };

  static getDerivedStateFromError(failure: unknown) {
    return { hasFailed: true, failure };
  }

  /** The browser may remember that a file failed, as long as this page lives: then only a new one has it. */
  tryAgain = () => {
    if ((this.state.failure as unknown) instanceof PartMissing) void loadAnewInReach();
    this.setState({ hasFailed: false });
  };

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
          onClick={this.tryAgain}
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
