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
