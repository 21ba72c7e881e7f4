import { toMoment } from '@/records/time'
import { ifThereIsRoom } from './errors'
import { setting } from './setting'

const SETTING = 'service clock'

/** By how many milliseconds the service's clock is ahead of the phone's. */
let ahead = 0
/** What the next engine goes by until it hears the service. */
let keptAhead = 0
/** A moment that the service's clock has passed for certain, and what the monotonic clock showed then. */
let passed = { moment: 0, at: 0 }

/** Whether the last answer told the time: not where the phone may have slept before it heard of it. */
let isTold = false

/** When the service last told its time. What began later went by the phone's clock, which can have been ahead. */
let toldAt = 0
let correct = (_since: number, _by: number) => {}

/** The monotonic clock cannot be set, but may stand still while the phone sleeps. */
const earliest = () => passed.moment + performance.now() - passed.at

/**
 * The service's time, by which time limits go: whoever holds the phone can set its clock. Setting it back gains nothing;
 * one that was set ahead is known for that from the service's next answer on.
 */
export const serviceClock = {
  /** In milliseconds, as `Date.now()`. */
  now: () => Math.max(Date.now() + ahead, earliest()),
  thisMoment: () => toMoment(new Date(serviceClock.now())),
  isTold: () => isTold,
  /** Begins a time limit. This moment counts as passed from now on, so that it runs whatever the phone's clock is set to. */
  begin() {
    passed = { moment: serviceClock.now(), at: performance.now() }
    return serviceClock.thisMoment()
  },
  /** `listener` hears, in milliseconds, by how much time limits began too late, and since when. */
  onCorrection(listener: typeof correct) {
    correct = listener
  },
  /** To be called when a call is sent. Gives what hears the `Date` of the answer, in whole seconds. */
  listen() {
    const [sent, phone] = [performance.now(), Date.now()]
    return (date: string | null) => {
      const moment = Date.parse(date ?? '')
      if (Number.isNaN(moment)) return
      const awake = performance.now() - sent
      // Longer than awake: the phone slept, or its clock was set ahead.
      const passing = Math.max(awake, Date.now() - phone)
      isTold = passing < awake + 1000
      const least = moment - Date.now()
      // Within what the call tells, the phone's clock is believed. Otherwise the answer came in the middle of its second.
      if (ahead < least || ahead > least + 1000 + passing) ahead = least + 500
      if (earliest() > moment + 1000 + passing) correct(toldAt, earliest() - moment - 500)
      passed = { moment, at: performance.now() }
      toldAt = moment
      // Whole seconds make it waver, which is not worth a write.
      if (Math.abs(ahead - keptAhead) > 2000) ifThereIsRoom(serviceClock.keep)
    }
  },
  /** For a start without a network, which has no monotonic clock from before. */
  keep() {
    setting.set(SETTING, JSON.stringify([ahead, earliest(), toldAt]))
    keptAhead = ahead
  },
  restore() {
    const [wasAhead = 0, moment = 0, wasToldAt = 0] = JSON.parse(setting.get(SETTING) ?? '[]')
    ahead = wasAhead
    keptAhead = wasAhead
    toldAt = wasToldAt
    passed = { moment, at: performance.now() }
  },
}
