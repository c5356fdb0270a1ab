"""Lettering that screens pick by name: tabs, games, dialogs with more than one purpose."""
from drawing import save, title, words
from games.names import NAMES

DIALOGS = {
    "feedback_friend": "填写邀请人",
    "room_number": "输入房间号",
    "glfj": "我的房间",
    "friend_rooms": "好友房",
    "fight_match": "比赛场",
    "session": "分享给好友",
    "invite_friends": "邀请好友",
    "group_create": "创建群组",
    "group_add": "添加成员",
    "group_remove": "移除成员",
}
TABS = {"activity": "活动", "charge": "充值", "exchange": "兑换"}

# Like the titles that are written by a label, at the scale of 0.9 that the dialogs give them.
for name, text in DIALOGS.items():
    width = 40 * len(text) + 24
    save(f"title_{name}", width, 64, words(text, width / 2, 47, 40, "#ffe7b3"))
# A tab's words are brown once it is golden.
for name, text in TABS.items():
    width = 32 * len(text) + 8
    for state, paint in {"": "#fff3da", "_on": "#4a2f1e"}.items():
        save(f"title_{name}{state}", width, 44, words(text, width / 2, 33, 31, paint))
# Golden at the head of a screen; brown, at its own size, in the rows of a list.
for number, text in NAMES.items():
    width = 44 * len(text) + 24
    save(f"title_game_type_{number}", width, 64, title(text, width / 2, 47, 42))
    width = 27 * len(text) + 4
    save(f"row_title_game_type_{number}", width, 38, words(text, width / 2, 28, 26, "#4a2f1e"))
