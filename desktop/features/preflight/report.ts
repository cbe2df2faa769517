import type {
  CheckStatus,
  PreflightCheck,
  PreflightGroup,
  PreflightReport,
} from '#shared/contract/preflight.ts';
import { cut } from '#shared/settings/rules.ts';

/** They repeat names and refusals of outside services, which may be a whole page long. */
const MOST = { label: 200, detail: 1000 };

type More = Partial<Pick<PreflightCheck, 'detail' | 'fix' | 'id' | 'causedBy'>>;

/** Adds a check to the report. Its words are in the streamer's language already. */
export type Add = (status: CheckStatus, label: string, more?: More) => void;

export function createChecks() {
  const checks: PreflightCheck[] = [];
  const add: Add = (status, label, { detail = '', fix = null, ...links } = {}) => {
    const words = { label: cut(label, MOST.label), detail: cut(detail, MOST.detail) };
    checks.push({ status, ...words, fix, ...links });
  };
  return { checks, add };
}

export function summaryOf(groups: readonly PreflightGroup[]): PreflightReport['summary'] {
  const summary = { pass: 0, warn: 0, fail: 0, info: 0, tip: 0 };
  for (const { status } of groups.flatMap(({ checks }) => checks)) summary[status]++;
  return summary;
}
