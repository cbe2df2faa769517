/** The host of the Sendaro website, as sentences name it. The service's API answers there too. */
export const SITE_HOST = 'sendaro.app';
