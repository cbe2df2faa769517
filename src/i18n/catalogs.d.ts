/** Made by the page build: "de/app" to the loader of that part's catalog. */
declare module 'virtual:catalogs' {
  const catalogs: Readonly<Record<string, () => Promise<{ default: unknown }>>>;
  export default catalogs;
}
