import type { registration as keys } from '#core/i18n/en/players/registration.ts';

export const registration: Record<keyof typeof keys, string> = {
  register_company: '公司',
  register_email: '邮箱',
  register_email_error: '此邮箱已注册账户。',
  register_email_warning: '请输入完整的邮箱地址。',
  register_fields_error: '有些内容还需要修改。',
  register_first: '名字',
  register_general_error: '无法创建账户。请稍后再试。',
  register_last: '姓氏',
  register_name_warning: '请填写此项。',
  register_password: '密码',
  register_password_warning: '至少 8 个字符，包含大写字母、小写字母和数字。',
  register_sign_up: '创建账户',
  register_username: '选择一个用户名',
  register_username_error: '用户名已被使用。请换一个。',
};
