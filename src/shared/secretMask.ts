/** What pages see in place of a stored secret. Sent back, it means "unchanged"; an empty text clears the secret. */
export const SECRET_MASK = '•••••••• saved';
