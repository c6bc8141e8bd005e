/** An email address as it is kept and looked for, however it was typed. */
export const readEmail = (typed: string) => typed.trim().toLowerCase()

export const isEmail = (email: string) => /^[^\s@]+@[^\s@]+$/.test(email) && email.length <= 254
