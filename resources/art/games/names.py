"""What the games are called on tiles and in titles: those of this hall as it calls them itself, in
hall/world/games.json, and others that a hall may offer."""
import json
from pathlib import Path

HALL = {
    game["type"]: game["name"]
    for game in json.loads((Path(__file__).parents[3] / "hall/world/games.json").read_text(encoding="utf-8"))
    if game["type"] > 0
}
NAMES = {
    3: "德州扑克",
    4: "拼三张",
    5: "消星星",
    6: "捕鱼",
    7: "麻将",
    8: "二人麻将",
    9: "血战麻将",
    10: "广东麻将",
    21: "斗地主",
    22: "癞子斗地主",
} | HALL
