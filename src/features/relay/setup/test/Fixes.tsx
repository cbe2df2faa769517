/*
 * Lists what an OBS check found, in two forms: a plain reminder of the last test, and a live list
 * with buttons that change OBS. In the live list, a click sends the item's id to the service, and
 * the answer's text is kept in `changed` under a key of feed and id. That map then turns the row
 * to "ok", takes its button away and decides which hint stands below. The check result itself is
 * never altered, so `changed` lies on top of `run`.
 */
import { useState } from 'react';
import type { ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import { Collapse, LogoMark } from '../../../../components/motion/index.ts';
import { CheckRow } from '../../../../components/widgets/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { keptCheck } from '../knownSource.ts';
import { ingestWording } from '../sourceNames.ts';
import type { Flow } from '../useFlow.ts';
import { fixCount } from './outcome.ts';

/** What the last test found, until the next one is under way. */
export function LastTestFixes({ flow: { status } }: { flow: Flow }) {
  // May be null or lack `items`; a kept check with a count but no items still shows its summary.
  const last = status && keptCheck(status);
  const items = last?.items?.filter(({ level }) => level === 'fix') ?? [];
  if (!status || !last?.fixes) return null;
  return (
    <div className="sd-list">
      <p>
        {t('From your last test:')}{' '}
        {tp(last.fixes, '{count} thing to change in {app}', '{count} things to change in {app}', {
          app: ingestWording(status).app,
        })}
      </p>
      {items.length > 0 ? (
        <ul className="sd-checks">
          {items.map(({ id, title, detail }) => (
            <CheckRow key={`${id} ${title}`} level="fix" title={title} detail={detail} />
          ))}
        </ul>
      ) : (
        // An older one kept nothing else.
        <p className="sd-hint">{last.summary}</p>
      )}
    </div>
  );
}

interface FixRowProps {
  item: ObsCheckItem;
  /** What was done about it in OBS, and when that counts. */
  changed?: string;
  /** Missing where OBS can't be changed from here. */
  fix?: { isFirst: boolean; isBusy: boolean; disabled: boolean; onClick: () => void };
}

/**
 * A change that was made wins over the level found: the row shows as "ok" with the text of the
 * change as its detail.
 */
const FixRow = ({ item: { level, title, detail }, changed, fix }: FixRowProps) => (
  <CheckRow
    level={changed ? 'ok' : level}
    title={title}
    detail={changed ?? (level === 'ok' ? t('Looks good') : detail)}
  >
    {fix && (
      <button
        type="button"
        className={`${fix.isFirst ? 'ui-btn' : 'ui-btn-secondary'} ui-btn-sm`}
        aria-busy={fix.isBusy}
        disabled={fix.disabled}
        onClick={fix.onClick}
      >
        {fix.isBusy && <LogoMark size={13} />}
        {t('Fix in OBS')}
      </button>
    )}
  </CheckRow>
);

interface FixInObsListProps {
  relay: RelayState;
  run: ObsCheckRun;
  /** What can be changed from here; nothing for any other program. */
  can: readonly ObsCheckItem['id'][];
  /**
   * The "Check again" button, which shows only while nothing was changed here and the run still
   * has something to fix.
   */
  again: { isBusy: boolean; onClick: () => void };
}

/**
 * Also the order on the page. The labels are functions, so `t()` runs at render and not when the
 * module loads.
 */
const FEEDS = [
  { feed: 'main', label: () => t('Main stream') },
  { feed: 'vertical', label: () => t('Vertical stream') },
] as const;

/** What viewers would notice, with what mends it in OBS on a click. */
export function FixInObsList({ relay, run, can, again }: FixInObsListProps) {
  // From row key to the text the service gave for the change. It is replaced by a copy on each
  // change, since React skips a state update that hands it the same Map.
  const [changed, setChanged] = useState<ReadonlyMap<string, string>>(new Map());
  // Key of the row whose change is under way, or "" for none. Any other value disables all the fix
  // buttons, so one change runs at a time.
  const [fixing, setFixing] = useState('');
  // For example "main audio". The id must stay last: the hint about restarting the stream looks
  // for keys that don't end in " audio".
  const keyOf = (feed: Feed, { id }: ObsCheckItem) => `${feed} ${id}`;

  async function fix(feed: Feed, item: ObsCheckItem) {
    const key = keyOf(feed, item);
    setFixing(key);
    const answer = await relay.act('POST /api/relay/obs-fix', {
      body: { id: item.id },
      failMessage: t("OBS didn't take that change. Change it in OBS yourself: the line under it says where."),
    });
    // Cleared before the answer is looked at, so the buttons come back even when no change was
    // made.
    setFixing('');
    // No answer leaves the row as it was, with its button. The update starts from the latest map,
    // not from the one this call saw before it waited.
    if (answer) setChanged(old => new Map(old).set(key, answer.changed));
  }

  // A feed that the run didn't read is dropped. One that couldn't be checked stays, with its error
  // in place of the list.
  const feeds = FEEDS.flatMap(({ feed, label }) => {
    const read = run.feeds[feed];
    if (!read) return [];
    const items = 'items' in read ? read.items : [];
    // Problems come first, and each half keeps its order. The level is the one from the run, so a
    // row that was just fixed stays where it is instead of jumping down.
    const sorted = [
      ...items.filter(({ level }) => level !== 'ok'),
      ...items.filter(({ level }) => level === 'ok'),
    ];
    return { feed, label: label(), error: 'error' in read ? read.error : '', items: sorted };
  });
  // Three conditions: the item isn't fine, it wasn't changed yet, and this OBS can change it from
  // here.
  const isOffered = (feed: Feed, item: ObsCheckItem) =>
    item.level !== 'ok' && !changed.has(keyOf(feed, item)) && can.includes(item.id);
  // The topmost row that still has a button, across both feeds, gets the main look. Once it is
  // fixed, the next one takes over; with none left this is undefined.
  const [first] = feeds.flatMap(({ feed, items }) =>
    items.filter(item => isOffered(feed, item)).map(item => keyOf(feed, item)),
  );

  return (
    <div className="sd-stack">
      {feeds.map(({ feed, label, error, items }) => (
        <section key={feed} className="sd-list" aria-label={label}>
          {feeds.length > 1 && <h4 className="ui-label">{label}</h4>}
          {error ? (
            <p className="sd-hint">{error}</p>
          ) : (
            <ul className="sd-checks">
              {items.map(item => {
                const key = keyOf(feed, item);
                return (
                  <FixRow
                    key={key}
                    item={item}
                    changed={changed.get(key)}
                    fix={
                      isOffered(feed, item)
                        ? {
                            isFirst: key === first,
                            isBusy: fixing === key,
                            disabled: fixing !== '',
                            onClick: () => void fix(feed, item),
                          }
                        : undefined
                    }
                  />
                );
              })}
            </ul>
          )}
        </section>
      ))}
      {/* For a change of sound, OBS has to be opened again. */}
      <Collapse show={[...changed.keys()].some(key => !key.endsWith(' audio'))}>
        <p className="sd-hint" role="status">
          {t('Stop streaming in OBS and start again: the test checks the new settings by itself.')}
        </p>
      </Collapse>
      {changed.size === 0 && fixCount(run) > 0 && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={again.isBusy}
          onClick={again.onClick}
        >
          {t('Check again')}
        </button>
      )}
    </div>
  );
}
