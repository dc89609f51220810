export { openContentLink } from '@/domain/openContentLink'
