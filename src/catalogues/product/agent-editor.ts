export default {
  'agentEditor.managedTitle': ['Model access: platform managed', '模型来源：平台托管'],
  'agentEditor.managedBody': [
    'This employee reaches its model through the platform’s gateway and uses your company’s credits. No key is needed on its computer.',
    '这位员工通过平台网关使用模型，消耗企业的积分，不需要在电脑上配置密钥。',
  ],
  'agentEditor.managedDropped': [
    'After saving, this employee no longer uses the platform’s models. Its computer needs a model account or key of its own.',
    '保存后，这位员工将不再使用平台模型，它的电脑上需要有自己的模型账号或密钥。',
  ],
} as const
