import { useState } from 'react'
import { Combobox } from '../../forms/combobox'
import { DateTimePicker } from '../../forms/date-time-picker'
import { FormField } from '../../forms/form-field'
import { Select } from '../../forms/select'
import { useSampleOptions } from '../samples'
import { Specimen, useSample } from '../section'

export function Section() {
  const sample = useSample()
  const options = useSampleOptions()
  const [team, setTeam] = useState('design')
  const [other, setOther] = useState('')
  const [day, setDay] = useState('2024-03-05')
  const [time, setTime] = useState('2024-03-05T14:07')
  const [due, setDue] = useState('')
  const chosen = { options, value: team, onValueChange: setTeam }
  const empty = { options, value: other, onValueChange: setOther }

  return (
    <>
      <Specimen name="Select" columns>
        <FormField label={sample('Team', '团队')}>
          <Select {...chosen} />
        </FormField>
        <FormField label={sample('Empty', '未选')}>
          <Select {...empty} />
        </FormField>
        <FormField label={sample('Disabled', '停用')}>
          <Select {...chosen} disabled />
        </FormField>
        <FormField label={sample('Small', '小号')}>
          <Select {...chosen} inputSize="sm" />
        </FormField>
      </Specimen>
      <Specimen name="Combobox: from the list, or with free text" columns>
        <Combobox {...chosen} ariaLabel={sample('Find a team', '查找团队')} />
        <Combobox
          {...empty}
          ariaLabel={sample('Any team', '任意团队')}
          allowCustom
          customLabel={(text) => sample(`Use “${text}”`, `使用“${text}”`)}
        />
      </Specimen>
      <Specimen name="DateTimePicker: date, date and time, disabled, compact" columns>
        <DateTimePicker mode="date" ariaLabel={sample('Day', '日期')} value={day} onChange={setDay} allowClear />
        <DateTimePicker mode="datetime" ariaLabel={sample('Start', '开始')} value={time} onChange={setTime} />
        <DateTimePicker mode="date" value={day} onChange={setDay} disabled />
        <div>
          <DateTimePicker
            mode="datetime"
            ariaLabel={sample('Due', '截止')}
            value={due}
            onChange={setDue}
            compact
            allowClear
          />
        </div>
      </Specimen>
    </>
  )
}
