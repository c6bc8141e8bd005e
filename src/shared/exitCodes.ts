/** The exit code by which the server's program says that its last words are for the user. */
export const DATA_FAULT = 2
