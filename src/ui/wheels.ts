import 'vant/es/picker/index.css'

/** Comes by itself: only few screens have something to choose this way. */
export { DatePicker } from 'vant/es/date-picker'
export { Picker } from 'vant/es/picker'
