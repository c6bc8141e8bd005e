/**
 * The exit code of the server when it cannot open the database file. What it has printed is then a message for the
 * user.
 */
export const DATA_FAULT = 2
