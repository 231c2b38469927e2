import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { FieldGroup, FormField } from '../../forms/form-field'
import { Input, TextArea } from '../../forms/input'
import { SearchField } from '../../forms/search-field'
import { TitleInput } from '../../forms/title-input'
import { Checkbox, Toggle } from '../../forms/toggle'
import { ResizeHandle, usePaneWidth } from '../../resize-handle'
import { Specimen, useSample } from '../section'

export function Section() {
  const t = useTranslate()
  const sample = useSample()
  const [query, setQuery] = useState('')
  const [checked, setChecked] = useState(true)
  const pane = usePaneWidth('gallery:pane', 240, { max: 480 })
  const text = sample('Spring collection', '春季新品')
  const box = { checked, onCheckedChange: setChecked, label: sample('Notify me', '通知我') }
  const description = sample('When a colleague mentions me', '同事提到我的时候')

  return (
    <>
      <Specimen name="FormField with Input" columns>
        <FormField label={sample('At rest', '静止')} hint={sample('Shown on the board', '显示在看板上')}>
          <Input placeholder={text} />
        </FormField>
        <FormField label={sample('Invalid', '出错')} error={t('askText.required')}>
          <Input />
        </FormField>
        <FormField label={sample('Disabled', '停用')}>
          <Input disabled value={text} />
        </FormField>
        <FormField label={sample('Small', '小号')}>
          <Input inputSize="sm" placeholder={text} />
        </FormField>
      </Specimen>
      <Specimen name="TextArea" columns>
        <FormField label={sample('Notes', '备注')}>
          <TextArea rows={3} placeholder={text} />
        </FormField>
      </Specimen>
      <Specimen name="TitleInput">
        <TitleInput label={sample('Title', '标题')} defaultValue={text} />
      </Specimen>
      <Specimen name="SearchField" columns>
        <div className="gallery-air">
          <SearchField label={t('common.search')} shortcut="⌘K" value={query} onValueChange={setQuery} />
        </div>
      </Specimen>
      <Specimen name="Toggle: on, off, disabled" columns>
        <Toggle {...box} description={description} />
        <Toggle {...box} checked={!checked} onCheckedChange={(on) => setChecked(!on)} description={description} />
        <Toggle {...box} disabled description={description} />
      </Specimen>
      <Specimen name="FieldGroup with Checkbox">
        <FieldGroup label={sample('Notifications', '通知')}>
          <Checkbox {...box} />
          <Checkbox {...box} disabled />
        </FieldGroup>
      </Specimen>
      <Specimen name="ResizeHandle with usePaneWidth">
        <div className="gallery-air relative h-20" style={{ width: pane.width }}>
          {pane.width} px
          <ResizeHandle {...pane} />
        </div>
      </Specimen>
    </>
  )
}
