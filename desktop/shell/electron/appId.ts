/**
 * The installed app's name for the system. Windows shows notifications only of a program that calls itself as its
 * entry in the Start menu does, and the installer writes that entry.
 */
export const APP_ID = 'app.sendaro.desktop';
