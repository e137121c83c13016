import type { map as keys } from '#core/i18n/en/hosts/map.ts';

export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: '能看到其他队伍',
  gameleader_map_center: '回到中心',
  gameleader_map_for: '触发点：',
  gameleader_map_move_confirm_description: '为<strong>所有队伍</strong>将 <strong>__trigger__</strong> 移到这里？',
  gameleader_map_move_triggers: '移动触发点',
  gameleader_map_own_position: '跟随我的位置',
  gameleader_map_select_to_display: '尚不知道这支队伍的位置',
  gameleader_team_invisible: '其他队伍看不到它',
};
