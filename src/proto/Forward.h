/*
 * Lets headers name messages and enums in pointers, references and function declarations. Code
 * that creates a message, reads its fields or needs its size must include the full definition.
 * Each name stands in the namespace of its package, because the same name declared elsewhere would
 * be a different type.
 */
#pragma once

// Declares the records for headers, which never include a generated one: "proto/home.pb.h" alone costs seconds for
// each file that sees it. A nested record is a class of its own, `Login::Res` being `Login_Res`. Add what you need.

namespace enm {
// An enum can be declared without its values only if its underlying type is given, and that must
// match the definition. Unlike the classes below, it can then be held by value, but its
// enumerators stay unknown.
enum Result : int;
enum AppType : int;
enum OsType : int;
enum ThirdPartyType : int;
enum PurchaseAge : int;
enum CustomRoomConstant : int;
enum HomeTeamConstant : int;
enum MigrationCodeType : int;
enum BattleMode : int;
enum MatchingMode : int;
enum PlayerSort : int;
enum AccountType : int;
enum UserRestrictType : int;
enum PenaltyState : int;
enum TutorialId : int;
}  // namespace enm

namespace common {
// A shared_ptr member, like the one UserManager has for User, works with such a declaration,
// because the deleter is chosen where the object is created. A unique_ptr needs the full class
// wherever it destroys the object.
class AppConfig;
class BattleBullet;
class BattleChat;
class BattleDollar;
class BattleEnvironment;
class BattleInitInfo;
class BattleInitInfo_Player;
class BattleRank;
class BattleSettings;
class Bill;
class Bullet;
class Character;
class ChatMessage;
class Costume;
class Credit;
class CustomBattleSettings;
class CustomRoom;
class CustomRoom_Member;
class CustomRule;
class CustomRuleList;
class DailyLoginBonus;
class DeviceInfo;
class FreeBattleSettings;
class GameliftSession;
class GangParts;
class GangProfile;
class Gangster;
class Guild;
class GuildTweetData;
class GuildUserMessage;
class HomeTeam;
class HomeTeam_Member;
class HomeVector2;
class HomeVector3;
class LocationInfo;
class Magazine;
class Mission;
class Player;
class Profile;
class RankBattleSettings;
class RankingPlayer;
class Relationship;
class Revolver;
class Reward;
class RewardOverwrite;
class SnsProfile;
class TeamChat;
class TeamMemberStateChangeData;
class ThirdPartyInfo;
class Ticket;
class TweetData;
class User;
class Vault;
class VipLicense;
}  // namespace common

namespace Home {
class GetBattleChat_Res;
class GetCurrentMatch_Res;
// Each level of nesting adds an underscore. The form with "::" exists only inside the full outer
// class, so headers have to use the flat name.
class GetCurrentMatch_Res_FreeMatch;
class GetCurrentMatch_Res_RankMatch;
class GetInformation_Res;
class GetLocalNotification_Res;
class GetProduct_Product;
class Header_Req;
class Header_Res;
class Request;
class Response;
class UpdateWebSession_Req;
}  // namespace Home

namespace Battle {
class PlayerScore;
class PlayerScore_BattleScore;
}  // namespace Battle

// The push channel's records have no package.
class BadgeEvent;
class CustomRoomJoinMember;
class CustomRoomJoinTeam;
class CustomRoomLeaveMember;
class CustomRoomLeaveTeam;
class CustomRoomMatchingCanceled;
class CustomRoomMatchingCompleted;
class CustomRoomMatchingFailed;
class CustomRoomMatchingStarted;
class CustomRoomMatchingTimedOut;
class DevBugReport;
class Heartbeat;
class MatchingCanceled;
class MatchingCompleted;
class MatchingFailed;
class MatchingSucceeded;
class MatchingTimedOut;
class Notification;
class Push;
class ReHeartbeat;
class ReceptionConfirm;
class Report;
class TeamBrokeUp;
class TeamChatReceived;
class TeamCustomRoomCanceled;
class TeamCustomRoomFailed;
class TeamCustomRoomStarted;
class TeamMatchingStartFailed;
class TeamMatchingStarted;
class TeamMemberJoined;
class TeamMemberLeft;
class TeamMemberStateChanged;

namespace google::protobuf {
class Descriptor;
// Until the full classes are included, the compiler doesn't know that a record derives from
// Message, so a pointer to one won't convert to the other.
class Message;
}  // namespace google::protobuf
