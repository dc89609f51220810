/** 137 0571 3316. Other texts stay as they are. */
export const formatPhone = (phone?: string | null) => (phone ?? '').replace(/^(1\d{2})(\d{4})(\d{4})$/, '$1 $2 $3')
