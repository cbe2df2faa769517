/*
 * Shows news entries in a modal, with buttons that lead to the pages they tell of. A non-empty
 * list of entries is what opens it, and the caller closes it by handing in an empty one, so the
 * dialog holds no open state itself. WhatsNewDialog makes the frame and the id of its heading, and
 * Content fills it. With exactly one entry and one link, the way there moves from the list to the
 * main button at the foot.
 */
import { ArrowRight } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import { t } from '../../i18n/index.ts';
import { sitePageUrl } from '../../services/siteApi.ts';
import { CloseButton } from '../layers/CloseButton.tsx';
import { Backdrop } from '../layers/Modal.tsx';
import { useLastShown } from '../motion/index.ts';
import { NewBadge } from '../nav/badges.tsx';
import type { NewsEntry, NewsTarget } from './whatsNew.ts';

interface WhatsNewDialogProps {
  /** None closes it. */
  entries: readonly NewsEntry[];
  subtitle?: string;
  /**
   * The caller closes the dialog as part of this, so a link button needs no onClose of its own.
   */
  go: (where: NewsTarget) => void;
  onClose: () => void;
  /** The page with every change. */
  changes?: string;
}

/**
 * An entry without links gets one to its own page, and the empty label is shown as 'Show me'.
 * Labels are also the list keys, so they must differ within an entry.
 */
const linksOf = ({ app, links }: NewsEntry) => links ?? [{ label: '', where: app }];

function Content({
  entries,
  subtitle,
  go,
  onClose,
  changes,
  heading,
}: WhatsNewDialogProps & { heading: string }) {
  const main = useRef<HTMLButtonElement>(null);
  // Runs once when the content mounts, so that Enter works the main button at once; preventScroll
  // keeps the view from jumping to the foot.
  useEffect(() => main.current?.focus({ preventScroll: true }), []);
  const [first] = entries;
  const links = first ? linksOf(first) : [];
  // One entry with one link gives 'Later' and a main button that goes there. Two entries, or one
  // with two links, keep their buttons in the list, and the main button just closes with 'Got it'.
  const only = entries.length === 1 && links.length === 1 ? links[0] : undefined;
  return (
    <>
      <div className="news-head">
        <div>
          <h2 id={heading}>{t("What's new")}</h2>
          <p className="sd-hint">{subtitle ?? t('Since you last opened Sendaro')}</p>
        </div>
        <CloseButton onClose={onClose} />
      </div>
      <ul className="news-list">
        {entries.map(entry => (
          <li key={entry.id}>
            <h3>
              {t(entry.title)} <NewBadge kind={entry.kind} />
            </h3>
            <p>{t(entry.body)}</p>
            {!only && (
              <span className="sd-line news-links">
                {linksOf(entry).map(({ label, where }) => (
                  <button
                    key={label}
                    type="button"
                    className="ui-btn-secondary ui-btn-sm"
                    onClick={() => go(where)}
                  >
                    {label ? t(label) : t('Show me')}
                    <ArrowRight size={13} aria-hidden="true" />
                  </button>
                ))}
              </span>
            )}
          </li>
        ))}
      </ul>
      {!only && (
        <p className="sd-hint news-idea">
          {t('Got an idea? A lot of what we build starts in the Discord.')}{' '}
          <a href={sitePageUrl('/discord')} target="_blank" rel="noopener noreferrer">
            {t('Share it there')}
          </a>
        </p>
      )}
      <div className="news-foot">
        {changes && (
          <a href={changes} target="_blank" rel="noopener noreferrer">
            {t('See every change')}
          </a>
        )}
        {only && (
          <button type="button" className="ui-btn-secondary" onClick={onClose}>
            {t('Later')}
          </button>
        )}
        <button ref={main} type="button" className="ui-btn" onClick={only ? () => go(only.where) : onClose}>
          {only ? (only.label ? t(only.label) : t('Show me')) : t('Got it')}
        </button>
      </div>
    </>
  );
}

/** New and redone pages, each with the way there. */
export function WhatsNewDialog(props: WhatsNewDialogProps) {
  const { entries, onClose } = props;
  const box = useRef<HTMLDivElement>(null);
  const heading = useId();
  const open = entries.length > 0;
  // entries is already empty when the dialog closes, so Content is fed from useLastShown; fed from
  // props, it would lose its list while the box is still closing.
  const shown = useLastShown(open, props);
  return (
    <Backdrop open={open} onClose={onClose} box={box}>
      {closing => (
        <div
          ref={box}
          className="sd-modal news"
          role="dialog"
          aria-modal="true"
          aria-labelledby={heading}
          tabIndex={-1}
          data-closing={closing || undefined}
        >
          <Content {...shown} heading={heading} />
        </div>
      )}
    </Backdrop>
  );
}
