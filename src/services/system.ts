// What the page runs on. Through the service's website that may be a phone.
const { userAgent } = navigator;

export const isMac = /Macintosh/.test(userAgent);
export const isWindows = /Windows/.test(userAgent);
export const isLinux = /Linux/.test(userAgent) && !/Android/.test(userAgent);
export const isIphone = /iPhone|iPod/.test(userAgent);
export const isPhone = isIphone || /Android.+Mobile/.test(userAgent);
