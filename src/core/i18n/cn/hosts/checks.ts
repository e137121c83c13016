/*
 * Holds the Chinese texts with which a game leader judges answers, under the same keys as the
 * English ones. The English table is imported as a type only, so it serves the compiler and isn't
 * loaded from here.
 */
import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

/**
 * A key that is missing or unknown in English fails the type check. Names between double
 * underscores, such as `__team__`, are places to be filled and must stay as they are.
 */
export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: '回答',
  gameleader_checks_correct_buttontext: '通过',
  gameleader_checks_correctanswer: '正确答案',
  gameleader_checks_empty_message: '没有待审核的回答。新的回答会自动显示在这里。',
  gameleader_checks_incorrect_buttontext: '不通过',
  gameleader_checks_message_caption: '消息',
  gameleader_checks_message_placeholder: '可选：给队伍的话',
  gameleader_checks_of: '/',
  gameleader_checks_photo_caption: '照片',
  gameleader_checks_question: '问题',
  gameleader_checks_question_caption: '问题',
  gameleader_checks_share_buttontext: '复制链接',
  gameleader_checks_share_caption: '链接',
  gameleader_checks_share_link_copied: '链接已复制',
  gameleader_checks_try: '尝试',
  gameleader_checks_verdict_error: '未能送达 __team__：__reason__',
  gameleader_checks_judged_already: '这个回答已经审核过。',
  gameleader_checks_video_caption: '视频',
  gameleader_checks_view_photo_buttontext: '查看照片',
  gameleader_checks_view_video_buttontext: '查看视频',
};
