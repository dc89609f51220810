/** Whether there is nothing to see in a text: also characters without a shape count as blanks. */
export const isBlank = (text: string) => /^[\s\p{Cf}\p{Default_Ignorable_Code_Point}\u2800]*$/u.test(text)
