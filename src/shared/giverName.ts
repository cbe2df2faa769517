/** What connectors write where a giver wants no name. */
export const isUnnamed = (name: string) => /^\s*anon(?:ymous)?\s*$/i.test(name);

/** Who did something, as the reader's language has it. */
export const giverName = (name: string, t: (text: string) => string) =>
  isUnnamed(name) ? t('Anonymous') : name;
