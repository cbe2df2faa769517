import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { CopyButton } from './copying.tsx';
import { SectionCard } from './layout.tsx';

interface StreamDeckCardProps {
  /** In the order of the list, each with its path on the app's own server. */
  addresses: readonly (readonly [label: string, path: string])[];
  children?: ReactNode;
}

/** Addresses that do something when they are opened: for the keys of a Stream Deck, and whatever else can open one. */
export const StreamDeckCard = ({ addresses, children }: StreamDeckCardProps) => (
  <SectionCard
    title={<span translate="no">Stream Deck</span>}
    hint={t(
      'Any HTTP button works (Stream Deck\'s built-in "Website" action, or a plugin like BarRaider Web Requests or API Ninja). GET or POST both work. In Stream Deck\'s Website action, tick "GET request in background". These links only work from Stream Deck or your browser\'s address bar, not when clicked on a web page.',
    )}
  >
    <ul className="sd-rows sd-addresses">
      {addresses.map(([label, path]) => (
        <li key={path}>
          <div>
            <span>{label}</span>
            <code>{PC_ORIGIN + path}</code>
          </div>
          <CopyButton
            value={PC_ORIGIN + path}
            title={t('Copy the URL for "{label}"', { label })}
            className="ui-btn-secondary ui-btn-sm"
          />
        </li>
      ))}
    </ul>
    {children}
  </SectionCard>
);
