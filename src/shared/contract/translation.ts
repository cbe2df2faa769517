/** What keeps chat from being translated. */
export interface TranslatorState {
  /** Google's own words; empty where it gave none, or nothing is wrong. */
  refusal: string;
  /** Nothing is asked before then; 0 while all is well. */
  waitsUntil: number;
}

export interface TranslationRoutes {
  'GET /api/translation': { answer: TranslatorState };
  /** Empty where there is none. */
  'POST /api/translation': {
    body: { text: string; target: string };
    answer: { translated: string; sourceLang: string };
  };
}

export interface TranslationFrames {
  translator: { translator: TranslatorState };
}
