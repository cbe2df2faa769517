/** How a script ends at once where Smart App Control, or a rule of the PC, keeps PowerShell from doing more than it asks. */
export const RESTRICTED_EXIT = 77;

/** The first line of such a script: the rest would fail, with words in the PC's own language. */
export const END_IF_RESTRICTED = `if ($ExecutionContext.SessionState.LanguageMode -ne 'FullLanguage') { exit ${RESTRICTED_EXIT} }`;
