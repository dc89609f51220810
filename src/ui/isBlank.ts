/** Whether a text shows nothing. Invisible characters count as blanks. */
export const isBlank = (text: string) => /^[\s\p{Cf}\p{Default_Ignorable_Code_Point}\u2800]*$/u.test(text)
