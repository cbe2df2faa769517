import type { EngineVoice } from '#shared/contract/speech.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, own, toText } from '#shared/settings/rules.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import type { ServiceAddresses } from '../../../../connectors/serviceAddresses.ts';
import { orElse } from '../../../../lib/guard.ts';
import { loadOutside } from '../../../../lib/outside.ts';
import type { EngineOptions } from '../index.ts';

export interface OnlineDeps {
  addresses: ServiceAddresses;
  t: Translate;
}

const TIMEOUT_MS = 20_000;
export const HOUR_MS = 60 * 60_000;

interface Question {
  /** Who is asked, for the case that nobody answers. */
  service: string;
  address: string;
  method?: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string;
  json?: unknown;
  /** Words a refusal, with the start of what the service said of it. */
  refusal(status: number, said: string): string;
  /** So much of it. */
  most: number;
}

/** The service's own sentence, which most of them wrap in JSON: it tells a wrong key from a used-up quota. */
function saidIn(text: string) {
  const answer = orElse(null, () => JSON.parse(text));
  const parts = [own(answer, 'error'), own(answer, 'detail'), answer];
  return parts.map(part => toText(own(part, 'message'))).find(Boolean) ?? text;
}

export async function askService({ service, address, refusal, most, ...question }: Question) {
  const answer = await loadOutside(address, { timeoutMs: TIMEOUT_MS, ...question }).catch(error => {
    throw new Error(`${service}: ${error.message}`);
  });
  const { ok, status, body, contentType } = answer;
  if (!ok) throw new Error(refusal(status, cut(saidIn(String(body)), most)));
  return { body, contentType, json: (): unknown => orElse(null, () => JSON.parse(String(body))) };
}

/** Without the blanks, line breaks and unseen signs that come along from a website. */
export const credential = (value: unknown) => withoutUnseen(toText(value)).replace(/\s/g, '');

/** In any language, the page learns that it can ask for a key. */
export const missingKey = (message: string) => Object.assign(new Error(message), { needsKey: true });

export function keyOf(service: string, { apiKey }: EngineOptions, t: Translate) {
  const key = credential(apiKey);
  if (!key) throw missingKey(t('{service} API key not configured', { service }));
  return key;
}

export function wordsOf(text: string) {
  const words = text.trim();
  if (!words) throw new Error('empty text');
  return words;
}

/** The region becomes part of a host's name: with a slash in it, the key would go to somebody else's. */
export function inRegion(address: string, region: string, t: Translate) {
  if (!/^[a-z\d-]+$/i.test(region)) {
    throw new Error(
      t('"{region}" isn\'t a region. It\'s a short name, such as "eastus" or "us-east-1".', { region }),
    );
  }
  return address.replace('{region}', region);
}

/** Keeps a service's voices for a while. Another key may have others. */
export function createVoiceList(lifetimeMs: number) {
  let kept: { owner: string; at: number; voices: EngineVoice[] } | null = null;

  return async (owner: string, refresh: boolean | undefined, load: () => Promise<EngineVoice[]>) => {
    if (!refresh && kept?.owner === owner && Date.now() - kept.at < lifetimeMs) return kept.voices;
    const voices = await load();
    kept = { owner, at: Date.now(), voices };
    return voices;
  };
}
