import './page.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { PageParts } from '#ui/if-drawable.tsx';
import { currentPage, goBack } from '#ui/navigation.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { FadeIn } from './fade-in.tsx';
import { SignButton } from './sign-button.tsx';
import { useTheme } from './theme.ts';

interface PageProps {
  title?: string;
  /** Takes the title's place, across the page. */
  head?: ReactNode;
  /** The action of the back button, in place of the way back that the route names. */
  onBack?(): void;
  children: ReactNode;
}

/** A page over the map: its way back and its title above its content. */
export const Page = observer(({ title, head, onBack, children }: PageProps) => {
  const theme = useTheme();
  const back = onBack ?? (currentPage().params.backRoute ? goBack : undefined);
  return (
    <FadeIn className="playerPage">
      <header>
        {back && (
          <SignButton
            icon="back"
            label={i18n.__('back_linktext')}
            size={28}
            style={themeProvider.backButton(theme)}
            onClick={back}
          />
        )}
        {title &&
          (head ? <UnseenHeading>{title}</UnseenHeading> : <h1 style={themeProvider.heading(theme)}>{title}</h1>)}
        {head && <div className="head">{head}</div>}
      </header>
      <main>
        <PageParts>{children}</PageParts>
      </main>
    </FadeIn>
  );
});
