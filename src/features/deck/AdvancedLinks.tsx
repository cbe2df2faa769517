/*
 * Lists the addresses that other button boxes can call, group by group from `LINK_GROUPS`. A row
 * holds a label, a path and perhaps a method; without one it counts as GET. The path is shown
 * alone but copied with `PC_ORIGIN` directly before it, so it has to begin with a slash. It also
 * serves as the React key of its row and must not occur twice in a group.
 */
import { CollapsibleCard, CopyButton } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { LINK_GROUPS } from './links.ts';

/**
 * The visible label is the same on each of these buttons; `title` tells whether the base or a full
 * address is copied.
 */
const CopyUrl = ({ url, title }: { url: string; title: string }) => (
  <CopyButton value={url} label={t('Copy URL')} title={title} className="ui-btn-secondary ui-btn-sm" />
);

/** Addresses for button boxes that know no plugin of ours. */
export const AdvancedLinks = () => (
  <CollapsibleCard title={t('Advanced: links for Loupedeck, Companion and Touch Portal')}>
    <p className="sd-hint">
      {t(
        'Other button boxes can press these links. Addresses marked GET also work with POST; the ones marked POST need POST.',
      )}
    </p>
    <div className="sd-line">
      <span className="ui-label">{t('Base URL')}</span>
      <code>{PC_ORIGIN}</code>
      <CopyUrl url={PC_ORIGIN} title={t('Copy base URL')} />
    </div>
    <div className="deck-link-groups">
      {LINK_GROUPS.map(({ title, note, rows }) => (
        <section key={title} className="sd-well deck-links">
          <h3>{t(title)}</h3>
          {note && <p className="sd-hint">{t(note)}</p>}
          <ul className="sd-rows sd-addresses">
            {rows.map(([label, path, method = 'GET']) => (
              <li key={path}>
                <div>
                  <span>{t(label)}</span>
                  <span>
                    <b className="deck-method" translate="no">
                      {method}
                    </b>{' '}
                    <code>{path}</code>
                  </span>
                </div>
                <CopyUrl url={PC_ORIGIN + path} title={t('Copy full URL')} />
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  </CollapsibleCard>
);
