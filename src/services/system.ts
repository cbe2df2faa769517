// What the page runs on. Through the service's website that may be a phone.
const { userAgent } = navigator;

export const isMac = /Macintosh/.test(userAgent);
export const isWindows = /Windows/.test(userAgent);
export const isLinux = /Linux/.test(userAgent) && !/Android/.test(userAgent);
export const isPhone = /iPhone|iPod|Android.+Mobile/.test(userAgent);
