import type { App } from '../../app'
import { pairId } from '../../ids'
import type { Examples } from '../../seed/layers'
import { at } from '../../seed/moment'
import type { EmployeePolicies } from '../records'
import { addEnglishMemories, addMemories, exampleEmployee } from './memories'
import { addTraces } from './traces'
import { addEnglishWorkMethods, addWorkMethods } from './work-methods'

function setPolicies(app: App, policies: Record<string, EmployeePolicies>): void {
  for (const [id, own] of Object.entries(policies))
    app.db.employees.update({ id }, { policies: { ...exampleEmployee(app, id).policies, ...own } })
}

function addSettings(app: App): void {
  setPolicies(app, {
    yan: {
      emailPrefix: 'yan',
      sessions: { maxParallelSessions: 2, maxActiveWorkItems: 6, priorityPolicy: 'priority' },
    },
    mei: { emailPrefix: 'care' },
    qing: { egress: 'kovra_only' },
    ledger: { egress: 'kovra_only' },
    zhu: { sessions: { maxParallelSessions: 3 } },
  })
  const { id: employeeId, companyId } = exampleEmployee(app, 'yan')
  const skills = {
    'skills/shop-pages/channels.yaml': 'shop:\n  titleLength: 30\nmini-program:\n  titleLength: 20\n',
    'skills/shop-pages/count.ts': 'export const count = (text: string) => [...text].length\n',
    'skills/shop-pages/NOTES': '',
  }
  for (const [path, body] of Object.entries(skills))
    app.db.skills.put({
      id: pairId(employeeId, path),
      companyId,
      employeeId,
      path,
      body,
      origin: 'own',
      updatedAt: at('20d 10:00'),
    })
}

export const examples: Examples = {
  base(app) {
    addMemories(app)
    addWorkMethods(app)
    addSettings(app)
  },
  harbor(app) {
    addEnglishMemories(app)
    addEnglishWorkMethods(app)
    setPolicies(app, { juniper: { emailPrefix: 'juniper', sessions: { maxParallelSessions: 2 } } })
  },
  crowd: addTraces,
}
