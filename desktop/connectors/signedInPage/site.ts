/** What the pages and cookies of one site are told apart by, from the address of its "www" host or of a stand-in. */
export function siteAt(address: string) {
  const { origin, hostname } = new URL(address);
  const domain = hostname.replace(/^www\./, '');
  const isOwn = (host: string) => `.${host.toLowerCase()}`.endsWith(`.${domain}`);

  return {
    /** Without a closing slash. */
    root: origin,
    domain,
    /** The domain itself or one below it. */
    isOwn,
    owns: (page: string) => URL.canParse(page) && isOwn(new URL(page).hostname),
  };
}
export type Site = ReturnType<typeof siteAt>;
