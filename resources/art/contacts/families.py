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
    ("delete_friend", "删除好友", "danger"),
    ("send_message", "发消息", "secondary"),
    ("enter_room", "进入房间", "primary"),
    ("enter_match", "进入比赛", "primary"),
    ("check_result", "查看战绩", "secondary"),
    ("report", "举报", "quiet"),
    ("rename_group", "改名", "quiet"),
):
    size = 30 if len(text) < 4 else 27
    save(f"btn_{name}", WIDTH, HEIGHT, key(WIDTH, HEIGHT, 24, KEYS[kind], 6) + words(text, WIDTH / 2, 53, size, INKS[kind]))

# Takes somebody out of a choice.
save(
    "btn_group_del",
    44,
    44,
    """<g filter="url(#raised)"><circle cx="22" cy="21" r="17" fill="url(#red)"/></g>
<path d="M14,21 H30" stroke="#fffaf0" stroke-width="5" stroke-linecap="round"/>""",
)
