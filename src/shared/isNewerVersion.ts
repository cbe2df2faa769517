/** "1.10.0-beta" is 1, 10 and 0: what follows the first hyphen names a build, not a version. */
const parts = (version: string) =>
  (version.split('-')[0] ?? '').split('.').map(part => Number.parseInt(part, 10));

/**
 * Whether version `a` is newer than `b`. A missing part counts as 0, so 2 and 2.0.0 are equal. What isn't made of
 * numbers is never outdated, nor is anything else beside it.
 */
export function isNewerVersion(a: string, b: string) {
  const left = parts(a);
  const right = parts(b);
  if ([...left, ...right].some(Number.isNaN)) return false;
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = (left[i] ?? 0) - (right[i] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}
