import type { Members } from '#shared/settings/rules.ts';

/** A profile that holds a whole copy of its overlay's settings, under the section's own name. */
export interface ConfigProfile {
  id: string;
  label: string;
  [section: string]: unknown;
}

/** The first number from `start` whose id is free. */
function freeNumber(profiles: readonly { id: string }[], start: number, idOf: (number: number) => string) {
  const taken = new Set(profiles.map(({ id }) => id));
  let number = start;
  while (taken.has(idOf(number))) number += 1;
  return number;
}

const configId = (number: number) => `profile-${number}`;

export function newConfigProfile(
  profiles: readonly ConfigProfile[],
  section: string,
  config: unknown,
  nameOf: (number: number) => string,
): ConfigProfile {
  const number = freeNumber(profiles, profiles.length + 1, configId);
  return { id: configId(number), label: nameOf(number), [section]: structuredClone(config ?? {}) };
}

const chatId = (number: number) => `custom${number}`;

export function newChatProfile(profiles: readonly { id: string }[], nameOf: (number: number) => string) {
  const number = freeNumber(profiles, 1, chatId);
  return { id: chatId(number), name: nameOf(number), overrides: {} as Members };
}
