import { computed, ref, shallowRef } from 'vue'
import type { MembershipEdition, MembershipSubject } from '@/api/membership'
import { chooseTerm, createDefaultOffers, findPlan } from './plans'
import type { PlanKey } from './plans'

/** The plans on sale, and the user's choice among them. `initial` are the choices in the page's address. */
export function usePlanChoice(initial: { subject?: string; edition?: string }) {
  const offers = shallowRef(createDefaultOffers())
  const subject = ref<MembershipSubject>(initial.subject === 'personal' ? 'personal' : 'enterprise')
  const edition = ref<MembershipEdition>(initial.edition === 'flagship' ? 'flagship' : 'pro')
  /**
   * The plan that the user has chosen last, perhaps for another edition. Undefined if the operators have taken it off
   * sale since.
   */
  const preferredPlan = ref<PlanKey | undefined>({ planId: '', months: '3' })

  const terms = computed(() => offers.value[subject.value][edition.value].terms)
  const selectedTerm = computed({
    get: () => preferredPlan.value && chooseTerm(terms.value, preferredPlan.value),
    set(term) {
      preferredPlan.value = term
    },
  })

  /**
   * Shows other offers. If the plan that the user has chosen is no longer among them, nothing is selected, because
   * another one may be dearer. Returns whether that is so.
   */
  function updateOffers(newOffers: typeof offers.value) {
    const isGone = (plan?: PlanKey) => Boolean(plan?.planId) && !findPlan(newOffers, plan!)
    // These two are different plans after the user has chosen another edition.
    const isPlanGone = isGone(selectedTerm.value) || isGone(preferredPlan.value)
    offers.value = newOffers
    if (isPlanGone) preferredPlan.value = undefined
    return isPlanGone
  }

  return { offers, subject, edition, terms, selectedTerm, updateOffers }
}
