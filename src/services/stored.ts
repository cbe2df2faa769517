// What a page keeps in its browser. The browser may forbid it or be full: the page then works without a memory.

export function recall(name: string): string | null {
  try {
    return localStorage.getItem(name);
  } catch {
    return null;
  }
}

/** Null for what is missing or damaged. */
export function recallJson(name: string): unknown {
  try {
    return JSON.parse(recall(name) ?? '');
  } catch {
    return null;
  }
}

export function keep(name: string, text: string) {
  try {
    localStorage.setItem(name, text);
  } catch {
    // The next start has forgotten it.
  }
}

export function forget(name: string) {
  try {
    localStorage.removeItem(name);
  } catch {
    // It couldn't be kept either.
  }
}

export const keepJson = (name: string, value: unknown) => keep(name, JSON.stringify(value));
