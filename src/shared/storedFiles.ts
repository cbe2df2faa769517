/**
 * Under this path pages find the sounds and pictures that the settings hold. In frames and answers each stands by its
 * short address, and whoever saves it back leaves it as it is.
 */
export const STORED_FILES = '/api/stored-files/';
