"""The markers of what a battle spawns: gold, chests, enemies and drones."""

import math

THUG, ELITE, GUN_DRONE, HEAVY_DRONE = range(4)  # indices into the enemy types of System/EnemySettings
FIXED = {"randomPositionSpawning": False, "randomRotationSpawning": False}

# kind: (hit points, least gold, most gold, piles that fly out)
CHESTS = {
    "ATM": (600, 4000, 7000, 6),
    "ATM_Triangle": (1000, 8000, 12000, 9),
    "CashTransportCar": (1600, 14000, 20000, 10),
    "Truck": (2000, 18000, 26000, 12),
    "BankSafeCasino": (3500, 40000, 50000, 16),
    "BankSafe": (10000, 150000, 150000, 30),  # UIFloatTreasureChestTargetSign.prefab names this prize
}


def chest(stage, kind, position, yaw=0, **overrides):
    """Its front points to -z. The bank's safe is the great chest."""
    hp, least, most, piles = CHESTS[kind]
    fields = {**FIXED, "tier": kind, "maxHp": hp, "goldValueMin": least, "goldValueMax": most, "goldDropNum": piles}
    if kind == "BankSafe":
        fields |= {"isShowIcon": True, "isShowSign": True, "goldDropForceMin": 4, "goldDropForceMax": 8}
    if stage.in_stage(position)[0][1] <= 0 and not stage.is_free(position, 1):
        raise ValueError(f"the {kind} at {stage.in_stage(position)[0]} stands in something")
    stage.mark("Chest", position, yaw, {"TreasureChestSpawnArea": fields | overrides})


def gold(stage, start, end=None, count=1, value=500):
    """A trail of piles. On the ground, those that would lie in something are left out."""
    for i in range(count):
        x, y, z = (a + (b - a) * i / max(count - 1, 1) for a, b in zip(start, end or start))
        if y > 0 or stage.is_free((x, y, z), 0.5):
            area = {"randomPositionSpawning": False, "goldValueMin": value, "goldValueMax": 2 * value}
            stage.mark("Gold", (x, y + 0.4, z), components={"ItemSpawnArea": area})


def gold_ring(stage, centre, radius, count, value=500):
    for i in range(count):
        angle = math.tau * (i + 0.5) / count
        gold(stage, (centre[0] + radius * math.sin(angle), centre[1], centre[2] + radius * math.cos(angle)), value=value)


def enemies(stage, kind, position, patrol=(), reach=40, respawn_time=30):
    """One enemy or drone. `patrol` are places on the ground; it stays within a square of side `reach`."""
    for x, z in ((position[0], position[2]), *patrol):
        if not stage.is_free((x, 0, z), 1):
            raise ValueError(f"an enemy's place at {stage.in_stage((x, 0, z))[0]} lies in something")
    area = {
        "enemySpawnInfos": [{"enemyTypeIndex": kind, "respawnTime": respawn_time}],
        "patrolPosition": [stage.mark("Patrol", (x, position[1], z)) for x, z in patrol],
        "actArea": stage.mark("ActArea", position, scale=[reach, 20, reach]),
    }
    stage.mark("Enemies", (position[0], position[1] + 0.05, position[2]), components={"EnemySpawnArea": area})
