"""The tiles of games that other halls offer."""
from games.families import game_tiles

game_tiles(range(3, 21))
