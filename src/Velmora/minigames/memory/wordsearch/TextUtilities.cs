/*
 * Supplies the words that WordGrid draws and hides, kept in one list per length. Each list is a
 * constant text with commas; on first use, Lists capitalises and splits them together and keeps
 * the arrays for later calls. RandomWord picks a list through Words and then an entry with the
 * caller's random source, so no random state is held here. Nothing here remembers which words were
 * drawn: WordGrid's Draw compares a new word with the hidden ones and asks again if needed.
 */
namespace Velmora;

/// <summary>Common English words of one to eight letters, by length.</summary>
public static class TextUtilities
{
    /// <summary>
    /// Must equal the number of lists in Lists, because RandomWord uses it as the limit for Words.
    /// WordGrid also starts from it: word i is first tried with 8 - i letters, then with fewer,
    /// down to 1. Word 0 starts at 8 letters, word 3 at 5 and word 7 at 1, while index 8 leaves no
    /// length to try. Going from long to short matters, because Draw checks whether a new word lies
    /// inside earlier ones, not the reverse.
    /// </summary>
    public const int LongestWord = 8;

    /// <summary>
    /// The list for n letters must stand at index n - 1, as Words relies on it. The invariant
    /// capitals turn "it" into "IT" under any system language, which matches WordGrid's A to Z
    /// filler and its treatment of wanted words. Trimming removes the line breaks inside the long
    /// texts, where "big," ends one line and "bit" begins the next. Empty entries are not dropped,
    /// so a doubled or trailing comma would add an empty word.
    /// </summary>
    private static readonly Lazy<string[][]> Lists = new(() =>
        [
            .. new[] { One, Two, Three, Four, Five, Six, Seven, Eight }.Select(list =>
                list.ToUpperInvariant().Split(',', StringSplitOptions.TrimEntries)
            ),
        ]
    );

    /// <summary>
    /// Three letters lead to index 2, the list Three. The range is not checked here, so 0 or 9
    /// throws; RandomWord settles the length before it calls. The result is the kept array itself,
    /// not a copy, so changing it through a cast would change later draws too.
    /// </summary>
    public static IReadOnlyList<string> Words(int length) => Lists.Value[length - 1];

    /// <summary>Draws a word of this length, or of any length if there is no list for it.</summary>
    public static string RandomWord(int length, ISeededRandom random)
    {
        // Lengths from 1 to 8 pass unchanged, and WordGrid's loop stays within them. For others,
        // such as 0 or 12, a length is drawn; the bound is 9 because Range leaves out its upper
        // end, just as WordGrid passes 'Z' + 1 to include Z. The draw is between lengths, not
        // words, so the single entry of One weighs as much as the whole of Eight.
        if (length is < 1 or > LongestWord)
            length = random.Range(1, LongestWord + 1);
        var words = Words(length);
        // WordGrid uses the same random source for positions and filler letters, so an extra or
        // dropped draw here shifts everything drawn afterwards. With length 2 the count is 11: the
        // number 0 gives "AT" and 10 gives "BE".
        return words[random.Next(words.Count)];
    }

    /// <summary>
    /// Without a comma the split yields one entry, so a drawn word of one letter is always "A".
    /// This is the last length that WordGrid falls back to, and the first for word 7. It fits on a
    /// free cell or on an A that is already there.
    /// </summary>
    private const string One = "a";

    /// <summary>
    /// Two letters are below WordGrid's MinToCompare of 3, so these words are not compared with the
    /// hidden ones: "AT" can be drawn although "WATER" is hidden, and the same word can come twice.
    /// </summary>
    private const string Two = "at,is,am,we,us,it,on,of,me,my,be";

    /// <summary>
    /// From this length on, Draw compares with the hidden words, which are stored forwards and
    /// backwards. Once "NOW" is hidden, the stored text holds "NOW WON", so "WON" is drawn again.
    /// The indentation up to the closing quotes is not part of the text, and the last line ends
    /// without a comma so that no empty word follows "you".
    /// </summary>
    private const string Three = """
        ace,act,age,aid,aim,air,all,and,any,apt,are,arm,art,ash,ask,ate,bad,ban,bar,bat,bed,beg,bet,bid,big,
        bit,bog,box,boy,bug,bus,but,buy,bye,can,cap,car,cat,cow,cry,cup,cut,day,did,dig,dip,dog,dry,due,dug,
        eat,egg,end,era,eye,fan,far,fed,few,fit,fix,fly,fog,for,fry,fun,gap,gas,get,gig,got,gut,guy,had,has,
        hat,hay,her,hid,him,his,hit,hog,hot,how,ice,ill,ink,its,jam,job,joy,key,kid,kit,lag,law,lay,led,leg,
        let,lip,log,lot,low,man,map,may,men,met,mix,mod,mom,mug,nay,net,new,not,now,nun,oar,odd,off,oil,old,
        one,our,out,owe,own,pad,par,pay,pen,pet,pig,pit,pop,pun,put,ran,rat,raw,red,rod,row,run,sat,saw,say,
        sea,see,set,she,sir,sit,six,son,spy,sum,sun,tab,tap,tax,tea,ten,the,tie,tin,toe,too,top,toy,try,two,
        use,van,vet,was,way,wee,who,why,win,won,yes,yet,you
        """;

    /// <summary>
    /// Entries need no order, as "zero,true" at the end shows. Adding, removing or moving one still
    /// changes which word a given random number yields, because words are picked by position.
    /// </summary>
    private const string Four = """
        acid,also,area,army,away,axes,back,ball,band,bank,bark,base,beam,bear,been,belt,best,bill,bind,bird,bite,
        blue,boat,body,bolt,book,boot,bore,boss,both,bulb,bulk,bury,busy,byte,cage,call,came,card,care,case,cast,
        cell,cent,chip,chop,city,club,clue,coat,code,cold,come,cope,copy,core,corn,cost,cult,cure,dare,dark,data,
        date,dawn,deal,dear,deem,deep,defy,desk,dine,disc,disk,dole,done,door,down,draw,drew,drop,drum,dump,dust,
        duty,each,ease,east,easy,edge,edit,else,epic,even,face,fact,fail,fair,fall,fame,farm,fast,fate,fear,feel,
        feet,fell,felt,file,fill,film,find,fine,fire,firm,fish,five,flag,flat,flew,flow,foam,folk,food,foot,form,
        foul,four,free,from,full,fund,fuss,gain,game,gave,gift,girl,give,glad,goes,gold,gone,good,gray,grew,grim,
        grow,hair,half,hall,hand,hard,harm,hash,have,head,hear,heat,held,help,here,hero,hide,high,hill,hint,hold,
        hole,home,hope,host,hour,huge,hung,hunt,idea,idle,inch,info,into,item,jest,join,joke,jump,junk,just,keen,
        keep,kept,kind,king,knew,know,lack,lady,laid,land,last,late,lawn,lead,leaf,left,lend,lent,less,life,lift,
        like,line,link,list,live,load,loan,lock,long,look,loop,lord,lose,loss,lost,love,luck,lust,made,mail,main,
        make,many,mark,maze,mean,meet,menu,mere,mile,mind,mine,mint,miss,mode,mole,more,most,move,much,must,nail,
        name,near,neck,need,next,nice,nine,none,noon,note,numb,obey,omit,once,onus,open,over,pack,page,paid,pain,
        pair,pant,park,part,past,path,peak,pick,pile,pint,pipe,plan,play,plea,plot,ploy,plug,plus,poem,poet,poll,
        pool,poor,port,pose,post,pull,punt,pure,push,quit,race,rail,rain,rare,rate,rave,read,real,rely,rest,ride,
        ring,rise,risk,road,rock,role,roll,room,root,rout,rule,rush,safe,saga,said,sake,sale,same,sang,save,scan,
        sect,seek,seem,seen,self,sell,send,sent,ship,shop,show,shut,side,sign,sine,site,size,slid,slip,slow,snow,
        soft,sold,solo,some,soon,sort,span,spot,stay,step,stir,stop,such,suit,sure,swap,take,tale,talk,tank,tape,
        task,team,tell,tend,term,test,text,than,that,them,then,they,thin,this,tick,till,time,toad,told,took,tore,
        town,trap,tree,trek,trip,tune,turn,type,unit,vain,vary,vast,very,vice,view,void,vote,wait,walk,wall,want,
        warm,warn,warp,wash,wear,week,well,went,were,west,what,when,wide,wild,will,wind,wing,wire,wise,wish,with,
        wont,word,wore,work,worn,yard,year,your,zero,true
        """;

    /// <summary>
    /// Word 3 starts here, and words 0 to 2 can fall back to it. WordGrid makes 10 tries of 100
    /// attempts per length, so word 2 reaches this list after 1000 failed placements with six
    /// letters.
    /// </summary>
    private const string Five = """
        about,above,actor,admit,adopt,after,again,agree,ahead,alarm,album,alias,alive,allow,along,alter,among,amuse,
        angle,angry,annoy,apart,apple,argue,arise,aside,avoid,awake,award,aware,awful,basic,began,begin,begun,below,
        black,blame,blank,block,board,brand,break,brief,bring,broke,brown,build,built,carry,cause,cease,chain,chair,
        chaos,cheap,check,child,claim,class,clean,clear,clock,close,color,could,count,crash,crazy,crisp,cross,cycle,
        datum,dealt,delay,depth,dirty,ditto,doubt,dozen,drawn,dream,drink,drive,drove,eaten,eight,elect,empty,enjoy,
        enter,entry,equal,error,every,exact,exist,extra,faith,fancy,fault,favor,field,final,first,flash,float,floor,
        flown,force,forth,frame,fresh,front,fully,funny,given,glass,going,grand,graph,great,green,grind,gross,group,
        grown,guard,guess,habit,handy,happy,heard,heart,heavy,hello,horse,hotel,human,hurry,ideal,image,index,input,
        issue,joint,judge,known,label,labor,large,learn,least,leave,legal,light,limit,local,logic,loose,lorry,lucky,
        lunch,magic,march,marry,match,maybe,meant,media,merit,messy,metal,minor,model,money,month,moral,mouth,movie,
        music,naive,never,night,noise,noisy,north,novel,occur,often,order,ought,party,patch,pause,peace,phase,phone,
        piece,place,plane,plant,point,pound,power,press,price,prime,prior,prone,proof,prove,queue,quick,quiet,quite,
        quote,raise,range,rapid,reach,react,ready,refer,reply,right,rough,round,route,rumor,saint,scale,scene,score,
        scrap,serve,seven,shall,shame,shape,share,sharp,sheet,shelf,shift,shoot,short,shown,sight,silly,since,skill,
        small,smile,solid,solve,sorry,sound,south,space,spare,speed,spell,spend,spent,spite,split,spoke,staff,stage,
        start,state,steal,stick,still,stock,stone,stood,store,stuck,study,stuff,style,sugar,table,taken,taste,teach,
        thank,their,there,these,think,third,those,three,threw,tight,title,today,token,tooth,topic,total,touch,track,
        train,trash,treat,trial,trick,truck,trunk,trust,twice,tying,under,unite,until,upper,upset,usage,usual,valid,
        value,video,visit,vital,voice,waste,watch,water,wheel,where,which,while,white,whole,whose,woman,women,worry,
        worse,worst,worth,would,write,wrong,wrote,false
        """;

    /// <summary>
    /// An entry belongs in the list for its number of letters, but nothing checks this. WordGrid
    /// measures the word itself, so a misplaced one could still be hidden, only at another length
    /// than the one asked for.
    /// </summary>
    private const string Six = """
        acting,action,advice,affect,afford,afraid,agency,agenda,almost,always,amount,analog,animal,annual,answer,anyone,
        anyway,appeal,appear,around,arrive,artist,asleep,aspect,assert,assume,assure,attach,attend,author,autumn,beauty,
        became,become,before,behalf,behave,behind,belong,beyond,binary,bitten,borrow,bottle,bottom,bought,branch,breach,
        bridge,bright,broken,bucket,budget,button,bypass,caught,chance,change,charge,choice,choose,choral,chosen,circle,
        clever,coffee,column,comedy,common,county,couple,course,create,credit,crisis,cuckoo,cursor,danger,debate,decade,
        decent,decide,deduce,define,degree,delete,demand,depend,derive,design,desire,detail,detect,device,devote,dialog,
        differ,direct,divide,dollar,domain,double,driven,during,easier,editor,effect,effort,either,enable,encode,enough,
        ensure,entire,entity,escape,except,excess,excuse,expand,expect,expert,expire,extend,extent,factor,fallen,family,
        famous,father,figure,filter,finger,finish,finite,fiscal,flavor,flight,follow,forget,forgot,formal,format,fourth,
        friend,future,garble,garden,gather,global,gotten,ground,growth,handle,happen,harden,health,hidden,hungry,ignore,
        impact,impose,income,indeed,inform,insert,inside,insist,insult,intend,invent,invite,itself,kettle,latter,layout,
        length,lesson,liable,linear,listen,little,manage,manual,market,matrix,medium,member,memory,method,middle,minute,
        modern,modify,moment,motion,muddle,myself,nation,nature,nearby,nobody,normal,notice,notify,object,obsess,obtain,
        occupy,office,oppose,option,origin,output,packet,parent,peanut,people,period,permit,person,phrase,planet,please,
        plenty,pocket,police,policy,powder,prefer,pretty,prompt,public,rabbit,random,rather,reason,recall,recent,record,
        reduce,refuse,regard,region,regret,reject,relate,relief,remain,remark,remind,remote,remove,repair,repeat,report,
        resort,result,retain,return,reveal,review,revise,safety,sample,sanity,scheme,school,screen,script,search,season,
        second,secret,secure,select,senior,serial,series,settle,severe,shelve,should,signal,simple,simply,single,slight,
        smooth,social,source,speech,spigot,spirit,spoken,spread,spring,square,stable,status,stream,street,strict,strike,
        string,strive,strong,struck,submit,subset,subtle,sudden,suffer,supply,survey,switch,symbol,syntax,system,target,
        taught,temple,theory,though,threat,thrown,ticket,toward,travel,trifle,twelve,twenty,unable,unique,unless,unlike,
        unsure,update,useful,vector,verify,virtue,vision,volume,weight,window,winter,within,wonder,wooden,worthy,yellow
        """;

    /// <summary>
    /// Words may be part of longer ones in other lists: "MISTAKE" is drawn again if "MISTAKEN" is
    /// hidden. Draw gives up after 100 redraws and keeps the last word, so a list needs enough
    /// other entries.
    /// </summary>
    private const string Seven = """
        ability,account,accused,achieve,address,advance,against,already,ancient,another,anybody,apology,approve,arrange,
        article,attempt,attract,average,balance,battery,because,believe,benefit,between,biggest,biology,bizarre,bracket,
        brought,capable,capital,careful,catalog,central,century,certain,channel,chapter,circuit,citizen,clarify,collect,
        college,combine,comment,company,compare,complex,compose,compute,concept,concern,confirm,confuse,connect,consist,
        contact,content,context,control,convert,correct,council,country,culture,curious,current,declare,default,deliver,
        despite,destroy,develop,digital,dislike,display,distant,disturb,drastic,dubious,earlier,easiest,edition,element,
        entitle,examine,example,exclude,expense,explain,express,extract,extreme,failure,farther,feature,federal,foreign,
        forever,fortune,forward,freedom,further,garbage,general,genuine,graphic,harmful,helpful,herself,himself,history,
        holiday,however,hundred,husband,imagine,improve,incline,include,initial,instant,instead,integer,invalid,involve,
        isolate,justify,lecture,library,logical,machine,massive,measure,medical,mention,message,million,minimal,minimum,
        mislead,mistake,mistook,monitor,natural,neither,network,nothing,nowhere,obscure,observe,obvious,operate,opinion,
        outside,overall,package,painful,partial,pattern,perfect,perform,perhaps,picture,plastic,popular,precise,prepare,
        present,presume,prevent,primary,problem,process,produce,product,program,project,promise,propose,protect,protest,
        provide,publish,purpose,quality,reality,realize,receive,recover,reflect,regular,release,removal,replace,request,
        require,respect,respond,restart,restore,reverse,rewrite,routine,rubbish,satisfy,science,scratch,section,seminar,
        service,session,several,similar,society,somehow,someone,special,specify,station,storage,strange,student,succeed,
        success,suffice,suggest,summary,support,suppose,surface,survive,suspect,suspend,tedious,thought,tonight,traffic,
        trivial,trouble,typical,unaware,unclear,unhappy,uniform,unknown,unusual,useless,utility,various,version,visible,
        weather,weekend,welcome,western,whereas,whereby,whether,whoever,without
        """;

    /// <summary>
    /// Word 0 starts here, with nothing hidden yet to compare it with. A list for nine letters
    /// would have to go at the end of Lists and raise LongestWord to 9, which also lengthens the
    /// first try of the other words by one letter. Entries longer than WordGrid.Size, which is 11,
    /// would be refused by TryToPlace.
    /// </summary>
    private const string Eight = """
        accident,accurate,activity,addition,advanced,although,analysis,announce,anything,anywhere,apparent,approach,
        approval,argument,assembly,attitude,audience,behavior,bulletin,business,campaign,capacity,cassette,category,
        chairman,chemical,children,collapse,complain,complete,concrete,consider,constant,continue,contract,contrary,
        contrast,convince,creation,creature,critical,database,decision,decrease,dedicate,definite,delivery,describe,
        director,disagree,disaster,discount,discover,distance,distinct,district,division,document,doubtful,earliest,
        economic,election,electric,elevator,emphasis,employee,enormous,entrance,estimate,everyone,evidence,exchange,
        exercise,explicit,external,facility,farthest,favorite,feasible,feedback,flexible,fraction,frequent,function,
        furthest,gasoline,generate,governor,graduate,grateful,hardware,harmless,horrible,hospital,identify,identity,
        incident,increase,indicate,industry,inferior,infinite,innocent,instance,integral,interact,internal,interval,
        irritate,judgment,keyboard,language,lifetime,likewise,location,magnetic,maintain,majority,marriage,material,
        mechanic,midnight,military,minority,mistaken,movement,multiple,national,negative,nonsense,nowadays,numerous,
        occasion,official,operator,opposite,optional,ordinary,organize,original,parallel,peculiar,personal,persuade,
        physical,pleasant,position,possible,possibly,powerful,practice,presence,preserve,pressure,previous,printout,
        probably,progress,property,proposal,prospect,puncture,purchase,quantity,question,reaction,readable,register,
        relation,relative,relevant,reliable,religion,remember,research,resident,resource,response,restrict,security,
        sensible,sensibly,sentence,separate,sequence,shortage,software,solution,somebody,sometime,somewhat,southern,
        specific,standard,straight,strategy,strength,suitable,suitably,superior,surprise,tendency,terminal,terribly,
        thousand,together,tomorrow,transfer,ultimate,unwanted,vacation,validity,valuable,variable,whatever,whenever,
        wherever,withdraw
        """;
}
