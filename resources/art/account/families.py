"""Buttons with their lettering that the profile, the inbox and the backgrounds pick by name, the marks of the daily
gift, and the picture of items that have none."""
from buttons import KEYS, key
from drawing import reuse, save, words

INKS = {"primary": "#4a2f1e", "quiet": "#4a2f1e", "secondary": "#fffaf0", "danger": "#fffaf0"}


def button(name, text, kind, width=132, height=76, size=28):
    save(name, width, height, key(width, height, 22, KEYS[kind], 6, 0) + words(text, width / 2, height / 2 + 8, size, INKS[kind]))


for name, text, kind in (
    ("btn_accept", "接受", "primary"),
    ("btn_ok1", "确定", "primary"),
    ("btn_enter", "进入", "primary"),
    ("btn_msg_check", "领取", "primary"),
    ("btn_del", "删除", "quiet"),
    ("btn_cancel1", "取消", "quiet"),
    ("btn_ignore", "忽略", "quiet"),
):
    button(name, text, kind)

for name, text, kind in (("btn_use", "使用", "primary"), ("btn_buy", "购买", "secondary")):
    button(name, text, kind, 220, 92, 34)

for name, text, kind in (
    ("btn_bind_mobile", "绑定手机", "secondary"),
    ("btn_bind_weixinapp", "绑定微信", "secondary"),
    ("btn_bind_idcard", "实名认证", "secondary"),
    ("btn_account_exit", "退出登录", "quiet"),
):
    button(name, text, kind, 230, 84, 30)

# A day of the gifts: taken, and the one that can be taken now.
CHECK = "M-15,1 L-5,12 L17,-12"
save(
    "icon_gift_getted",
    64,
    64,
    f"""<g filter="url(#near-shadow)"><circle cx="32" cy="31" r="23" fill="url(#teal)"/></g>
<path d="{CHECK}" transform="translate(31,31)" fill="none" stroke="#fffaf0" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/>""",
)
save(
    "icon_gift_getted1",
    92,
    44,
    f"""<g filter="url(#near-shadow)"><rect x="5" y="5" width="82" height="32" rx="16" fill="url(#red)"/></g>
{words("今天", 46, 29, 22, "#fffaf0")}""",
)
save("icon_property_redpack", 96, 96, reuse("icons/icon_package", 0, 0, 1))
