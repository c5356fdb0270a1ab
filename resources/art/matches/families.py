"""What the list of matches needs: its picture, and a button for each thing that a match can lead to."""
from buttons import DISABLED, KEYS, key
from drawing import reuse, save, words

save("icon_match_cell", 96, 96, reuse("icons/match", 0, 0, 1))

for name, text, kind, ink in (
    ("btn_apply", "报名", "primary", "#4a2f1e"),
    ("btn_match_start", "进入", "secondary", "#fffaf0"),
    ("btn_match_result", "战绩", "quiet", "#4a2f1e"),
):
    save(name, 168, 84, key(168, 84, 24, KEYS[kind], 6, 0) + words(text, 84, 50, 32, ink))
    if kind != "quiet":  # there are always results to look at
        save(name + "_disabled", 168, 84, key(168, 84, 24, DISABLED, 3) + words(text, 84, 50, 32, "#6f685c"))
