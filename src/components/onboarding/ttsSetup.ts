const STORED = 'sendaro.ttsSetup';

/** Whether the streamer has been through the read-aloud setup. It is kept in this browser only. */
export function ttsSetupDone() {
  try {
    return Boolean(localStorage.getItem(STORED));
  } catch {
    return false;
  }
}

export function markTtsSetupDone(how: 'done' | 'skipped') {
  try {
    localStorage.setItem(STORED, how);
  } catch {
    // The setup then offers itself once more.
  }
}
