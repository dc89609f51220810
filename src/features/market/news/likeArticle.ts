import { likeMarketNews, unlikeMarketNews } from '@/api/news'
import { announceChange } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import type { Article } from './article'

/** Likes or unlikes an article, on all pages that show it. */
export const likeArticle = (article: Pick<Article, 'id' | 'liked' | 'likes'>) =>
  toggleLike(`article ${article.id}`, article, {
    show: state => announceChange('article', article.id, state),
    send: liked => (liked ? likeMarketNews : unlikeMarketNews)(article.id),
  })
