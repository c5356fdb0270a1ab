"""Lettering that screens pick by name: tabs, games, dialogs with more than one purpose."""
from drawing import save, title, words
from games.names import NAMES

DIALOGS = {
    "feedback_friend": "填写邀请人",
    "room_number": "输入房间号",
    "glfj": "管理房间",
    "friend_rooms": "好友房",
    "fight_match": "比赛场",
    "session": "分享给好友",
    "invite_friends": "邀请好友",
    "group_create": "创建群组",
    "group_add": "添加成员",
    "group_remove": "移除成员",
}
TITLES = {
    "activity": "活动",
    "charge": "充值",
    "exchange": "兑换",
    **{f"game_type_{number}": name for number, name in NAMES.items()},
}

# Like the titles that are written by a label, at the scale of 0.9 that the dialogs give them.
for name, text in DIALOGS.items():
    width = 40 * len(text) + 24
    save(f"title_{name}", width, 64, words(text, width / 2, 47, 40, "#ffe7b3"))
for name, text in TITLES.items():
    width = 44 * len(text) + 24
    save(f"title_{name}", width, 64, title(text, width / 2, 47, 42))
