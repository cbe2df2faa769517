/** A typed length such as "1:30", "1:02:00" or "90", in seconds; 0 for nothing, null for what can't be read. */
export function parseTime(typed: string): number | null {
  const text = typed.trim();
  if (!text) return 0;
  if (!/^\d+(?::[0-5]?\d){0,2}(?:\.\d+)?$/.test(text)) return null;
  return text.split(':').reduce((seconds, part) => seconds * 60 + Number(part), 0);
}
