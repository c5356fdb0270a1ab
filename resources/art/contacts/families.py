"""The buttons beside a contact and on the cards of players and groups."""
from buttons import KEYS, key
from drawing import save, words

WIDTH, HEIGHT = 156, 90
INKS = {"primary": "#4a2f1e", "secondary": "#fffaf0", "quiet": "#4a2f1e", "danger": "#fffaf0"}

for name, text, kind in (
    ("accept_friend", "接受", "primary"),
    ("refuse_friend", "拒绝", "quiet"),
    ("request_friend", "加好友", "primary"),
    ("withdraw_friend", "撤回申请", "quiet"),
    ("delete_friend", "删除好友", "quiet"),
    ("chat_friend", "发消息", "primary"),
    ("send_message", "发消息", "secondary"),
    ("enter_room", "进入房间", "primary"),
    ("enter_match", "进入比赛", "primary"),
    ("check_result", "查看战绩", "secondary"),
    ("report", "举报", "quiet"),
    ("rename_group", "改名", "quiet"),
    ("leave_group", "退出", "quiet"),
    ("dissolve_group", "解散", "quiet"),
):
    size = 30 if len(text) < 4 else 27
    save(f"btn_{name}", WIDTH, HEIGHT, key(WIDTH, HEIGHT, 24, KEYS[kind], 6) + words(text, WIDTH / 2, 53, size, INKS[kind]))

# Before a match begins the screen darkens its button, so that it is drawn lighter than other keys that are off.
OFF = ("#fffaf0", "#d9cfbd", "#8a8172")
save("btn_enter_match_disabled", WIDTH, HEIGHT, key(WIDTH, HEIGHT, 24, OFF, 3) + words("进入比赛", WIDTH / 2, 55, 27, "#8a8172"))

# Takes somebody out of a choice.
save(
    "btn_group_del",
    44,
    44,
    """<g filter="url(#raised)"><circle cx="22" cy="21" r="17" fill="url(#red)"/></g>
<path d="M14,21 H30" stroke="#fffaf0" stroke-width="5" stroke-linecap="round"/>""",
)
