/** Something without which a feature does nothing, or only half of it. */
export interface Lack {
  says: string;
  /** The button that leads there, or mends it at once. */
  way?: { label: string; go: () => void };
}

/**
 * How a feature stands now. A pure function of the feature works it out from settings and states; its page's head and
 * every card that names it read the same.
 */
export interface Standing {
  tone: 'success' | 'warning' | 'danger' | 'neutral';
  /** One sentence that is true whatever else is off or missing. */
  says: string;
  lacks: readonly Lack[];
}

export const standsOff = (says: string): Standing => ({ tone: 'neutral', says, lacks: [] });
/** It's on; whatever it lacks, it says so too. */
export const standsOn = (says: string, lacks: readonly Lack[] = []): Standing => ({
  tone: lacks.length > 0 ? 'warning' : 'success',
  says,
  lacks,
});
