import type { AppRule, AppRulesSnapshot } from '#shared/contract/appRules.ts';
import { isNewerVersion } from '#shared/isNewerVersion.ts';
import { isList, own, toText } from '#shared/settings/rules.ts';
import type { SendaroService } from '../connectors/sendaroService.ts';
import { orElse } from '../lib/guard.ts';

const CHECK_EVERY_MS = 300_000;
const LIVE_CHECK_MS = 15_000;

type Rule = Omit<AppRule, 'known'>;

interface Deps {
  service: Pick<SendaroService, 'send'>;
  version: string;
  /** This PC's random id, or "" to go uncounted. */
  pc: () => string;
  isLive: () => boolean;
  /** Whether the platform registry has this id. */
  knows: (name: string) => boolean;
  onChange: (snapshot: AppRulesSnapshot) => void;
}

/** The entries for this version, the first one of each name. */
function matching(list: unknown[], version: string): Rule[] {
  const found = new Map<string, Rule>();
  for (const entry of list) {
    const pause = own(entry, 'pause');
    const below = toText(own(entry, 'below'));
    if (typeof pause !== 'string' || found.has(pause) || !isNewerVersion(below, version)) continue;
    found.set(pause, { pause, below, why: (own(entry, 'why') || '') as Rule['why'] });
  }
  return [...found.values()];
}

const namesOf = (rules: Rule[]) =>
  rules
    .map(rule => rule.pause)
    .sort()
    .join(',');

/**
 * The service can pause a platform on versions that would harm a stream. A new pause waits for the end of the
 * stream; one that was taken back is lifted at once.
 */
export function createAppRules({ service, version, pc, isLive, knows, onChange }: Deps) {
  /** What the last good answer asks of this version. It stays in force while the service is out of reach. */
  let wanted: Rule[] = [];
  let active: Rule[] = [];
  let timers: NodeJS.Timeout[] = [];

  const shown = (rules: Rule[]) =>
    rules.map(rule => ({ ...rule, known: rule.pause === 'app' || knows(rule.pause) }));
  const without = (rules: Rule[], others: Rule[]) =>
    rules.filter(rule => !others.some(other => other.pause === rule.pause));

  const snapshot = (): AppRulesSnapshot => ({
    paused: shown(active),
    waiting: shown(without(wanted, active)),
  });

  /** Answers whether other names are paused now. */
  function settle(): boolean {
    const before = namesOf(active);
    active = orElse(false, isLive)
      ? active.flatMap(rule => wanted.find(next => next.pause === rule.pause) ?? [])
      : [...wanted];
    const after = namesOf(active);
    if (after === before) return false;
    console.log(`[app-rules] paused: ${after || 'nothing'}`);
    try {
      onChange(snapshot());
    } catch (error) {
      console.warn(`[app-rules] onChange failed: ${(error as Error).message}`);
    }
    return true;
  }

  async function refresh(): Promise<{ ok: true } | { ok: false; error: string }> {
    try {
      const id = orElse('', pc);
      const counted = /^[\da-f]{16}$/.test(id) ? { pc: id } : {};
      const query = { v: version, os: process.platform, ...counted };
      const answer = await service.send('GET /api/app-rules', { query });
      if (!answer.ok) return { ok: false, error: `HTTP ${answer.status}` };
      const rules = own(answer.json, 'rules');
      if (!isList(rules)) return { ok: false, error: 'no rules list' };
      wanted = matching(rules, version);
      settle();
      return { ok: true };
    } catch (error) {
      return { ok: false, error: (error as Error).message };
    }
  }

  function stop() {
    for (const timer of timers) clearInterval(timer);
    timers = [];
  }

  return {
    start() {
      stop();
      refresh();
      timers = [setInterval(refresh, CHECK_EVERY_MS).unref(), setInterval(settle, LIVE_CHECK_MS).unref()];
    },
    stop,
    refresh,
    settle,
    /** The rule that pauses this platform now, or null. */
    paused: (name: string): Rule | null =>
      active.find(rule => rule.pause === name) ??
      (knows(name) ? active.find(rule => rule.pause === 'app') : null) ??
      null,
    snapshot,
  };
}
