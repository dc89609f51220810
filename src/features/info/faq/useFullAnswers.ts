import { reactive } from 'vue'
import { getFaqDetail } from '@/api/faq'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { builtInFaq } from './builtIn'
import { findQuestion, isSameQuestion } from './filterQuestions'
import type { FaqQuestion } from './questions'

/** Loads the full answers of questions, because lists may contain shortened ones. */
export function useFullAnswers() {
  const answerById = reactive(new Map<string, string>())
  const loadingIds = reactive(new Set<string>())
  /** Questions whose full answer is loading, or has failed to load. Failed ones are tried again. */
  const pendingById = new Map<string, FaqQuestion>()

  /** Without a full answer, shows the one from the list or the built-in one. */
  function showAnswer(question: FaqQuestion, fullAnswer = '') {
    const getBuiltInAnswer = () => findQuestion(builtInFaq, isSameQuestion(question))?.answer
    const answer = fullAnswer.trim() || question.answer || getBuiltInAnswer()
    if (answer) answerById.set(question.id, answer)
  }

  async function loadAnswer(question: FaqQuestion) {
    const { id } = question
    if (loadingIds.has(id)) return
    loadingIds.add(id)
    try {
      const { data } = await getFaqDetail(id)
      showAnswer(question, data?.answer)
      pendingById.delete(id)
    } catch (error) {
      showAnswer(question)
      throw error
    } finally {
      loadingIds.delete(id)
    }
  }
  const loadPending = useBackgroundLoad(() => Promise.all([...pendingById.values()].map(loadAnswer)))

  return {
    /** Empty while the answer loads, and if there is none. */
    getAnswer: ({ id, answer }: FaqQuestion) => answerById.get(id) || answer,
    isLoadingAnswer: ({ id }: FaqQuestion) => loadingIds.has(id),
    /** Loads the full answer when the question is first opened. */
    loadFullAnswer(question: FaqQuestion) {
      if (!answerById.has(question.id)) pendingById.set(question.id, question)
      void loadPending()
    },
  }
}
