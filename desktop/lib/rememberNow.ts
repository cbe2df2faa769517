/** When this was asked, by the PC's clock as it goes since: whoever sets it moves what has been, too. */
export function rememberNow() {
  const at = performance.now();
  return () => Math.round(Date.now() - (performance.now() - at));
}
