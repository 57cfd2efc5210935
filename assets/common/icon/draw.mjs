// Writes every icon of this folder: node draw.mjs
// An icon is a list of shapes from back to front. Outline, light edge and shade come by themselves,
// always from the upper left; `fit` centres the drawing. So draw in any size, then look at it at 48.
import fs from 'node:fs';
import path from 'node:path';
import {fileURLToPath} from 'node:url';

// ======== the hand ========

const INK='#14121c';
const num=v=>String(Math.round(v*10)/10+0);
const rad=a=>a*Math.PI/180;
const polar=(x,y,r,a)=>[x+r*Math.cos(rad(a)),y+r*Math.sin(rad(a))];

// paths: text to absolute M L C Q Z, moved, back to text
function arc(x1,y1,rx,ry,turn,large,sweep,x2,y2){
 const c=Math.cos(rad(turn)),s=Math.sin(rad(turn)),dx=(x1-x2)/2,dy=(y1-y2)/2,u=c*dx+s*dy,v=c*dy-s*dx;
 const grow=Math.sqrt(Math.max(1,u*u/(rx*rx)+v*v/(ry*ry)));rx*=grow;ry*=grow;
 const k=(large===sweep?-1:1)*Math.sqrt(Math.max(0,(rx*rx*ry*ry-rx*rx*v*v-ry*ry*u*u)/(rx*rx*v*v+ry*ry*u*u)));
 const cu=k*rx*v/ry,cv=-k*ry*u/rx,cx=c*cu-s*cv+(x1+x2)/2,cy=s*cu+c*cv+(y1+y2)/2;
 const from=Math.atan2((v-cv)/ry,(u-cu)/rx);
 let by=Math.atan2((-v-cv)/ry,(-u-cu)/rx)-from;
 if(sweep&&by<0)by+=2*Math.PI;
 if(!sweep&&by>0)by-=2*Math.PI;
 const parts=Math.ceil(Math.abs(by)/1.6),step=by/parts,t=4/3*Math.tan(step/4),on=(a,b)=>[cx+c*rx*a-s*ry*b,cy+s*rx*a+c*ry*b];
 return Array.from({length:parts},(_,i)=>{
  const a=from+i*step,b=a+step,ca=Math.cos(a),sa=Math.sin(a),cb=Math.cos(b),sb=Math.sin(b);
  return['C',...on(ca-t*sa,sa+t*ca),...on(cb+t*sb,sb-t*cb),...on(cb,sb)];});
}
function parse(d){
 const out=[];let x=0,y=0,sx=0,sy=0,px=0,py=0,last='';
 for(const [,c,rest] of d.matchAll(/([a-zA-Z])([^a-zA-Z]*)/g)){
  const v=(rest.match(/-?(?:\d+\.?\d*|\.\d+)/g)||[]).map(Number),up=c.toUpperCase(),rel=c!==up,size={M:2,L:2,H:1,V:1,C:6,S:4,Q:4,A:7}[up];
  if(up==='Z'){out.push(['Z']);x=sx;y=sy;last='Z';continue;}
  for(let i=0;i<v.length;i+=size){
   const a=v.slice(i,i+size),ox=rel?x:0,oy=rel?y:0;
   if(up==='H'){x=a[0]+ox;out.push(['L',x,y]);}
   else if(up==='V'){y=a[0]+oy;out.push(['L',x,y]);}
   else if(up==='A'){const X=a[5]+ox,Y=a[6]+oy;out.push(...arc(x,y,...a.slice(0,5),X,Y));x=X;y=Y;}
   else{
    const p=a.map((n,k)=>n+(k%2?oy:ox));
    if(up==='M'){out.push([i?'L':'M',...p]);if(!i){sx=p[0];sy=p[1];}}
    else if(up==='S'){out.push(['C',...(/[CS]/.test(last)?[2*x-px,2*y-py]:[x,y]),...p]);px=p[0];py=p[1];}
    else{out.push([up,...p]);px=p[2];py=p[3];}
    x=p.at(-2);y=p.at(-1);
   }
   last=up;
  }
 }
 return out;
}
const text=segs=>segs.map(([c,...v])=>c+v.map(num).join(' ')).join('');
function moved(segs,{x=0,y=0,s=1,r=0,flip=false}){
 const c=Math.cos(rad(r))*s,k=Math.sin(rad(r))*s,f=flip?-1:1;
 return segs.map(([cmd,...v])=>{const o=[cmd];for(let i=0;i<v.length;i+=2)o.push(x+f*v[i]*c-v[i+1]*k,y+f*v[i]*k+v[i+1]*c);return o;});
}
function points(segs){
 const out=[];let x=0,y=0;
 for(const [c,...v] of segs){
  if(c==='Z')continue;
  if(c==='C'||c==='Q')for(let t=.125;t<1;t+=.125){
   const u=1-t,at=c==='C'?i=>u*u*u*[x,y][i]+3*u*u*t*v[i]+3*u*t*t*v[i+2]+t*t*t*v[i+4]:i=>u*u*[x,y][i]+2*u*t*v[i]+t*t*v[i+2];
   out.push([at(0),at(1)]);
  }
  x=v.at(-2);y=v.at(-1);out.push([x,y]);
 }
 return out;
}

/** Filled shape. tones: one colour or [shade, base, light]; ink: outline outside; rim: widths of light and shade; kids: drawn inside it. */
const fill=(d,tones,{ink=4,rim,kids=[]}={})=>({segs:parse(d),tones:Array.isArray(tones)?tones:[,tones],ink,rim:rim??(Array.isArray(tones)?[4,6]:[0,0]),kids:kids.flat(9)});
/** The same without outline and edges: facets, marks. */
const flat=(d,colour)=>fill(d,colour,{ink:0});
const line=(d,colour,width,{ink=4}={})=>({segs:parse(d),line:width,tones:[,colour],ink});
/** Several shapes in one common outline. */
const join=(...parts)=>({parts:parts.flat(9)});
/** Moves, turns (degrees clockwise), scales, mirrors. Outlines keep their weight; `ink` changes it. */
const put=(parts,t,ink=1)=>[parts].flat(9).map(p=>p.parts?{parts:put(p.parts,t,ink)}:{...p,segs:moved(p.segs,t),line:p.line&&p.line*(t.s??1),ink:p.ink*ink,
 rim:p.rim&&p.rim.map(v=>v*Math.sqrt(t.s??1)),kids:p.kids&&put(p.kids,t,ink)});
/** Centred in the 96 square, at most 88 wide and high, inside a circle of 54 for round slots. */
function fit(parts,size=88,circle=54){
 const spots=p=>p.parts?p.parts.flatMap(spots):points(p.segs).flatMap(([x,y])=>{const w=p.ink+(p.line??0)/2;return[[x-w,y],[x+w,y],[x,y-w],[x,y+w]];});
 let p=[parts].flat(9);
 for(let i=0;i<4;i++){
  const q=p.flatMap(spots),xs=q.map(v=>v[0]),ys=q.map(v=>v[1]),[x0,x1,y0,y1]=[Math.min(...xs),Math.max(...xs),Math.min(...ys),Math.max(...ys)],cx=(x0+x1)/2,cy=(y0+y1)/2;
  const s=Math.min(size/(x1-x0),size/(y1-y0),circle/Math.max(...q.map(([x,y])=>Math.hypot(x-cx,y-cy))));
  p=put(p,{s,x:48-cx*s,y:48-cy*s});
 }
 return p;
}
function svg(id,parts){
 let clips=0,defs='';
 const ink=p=>p.parts?p.parts.map(ink).join(''):!p.ink?'':`<path d="${text(p.segs)}" fill="${p.line?'none':INK}" stroke="${INK}" stroke-width="${num((p.line??0)+2*p.ink)}" stroke-linecap="round" stroke-linejoin="round"/>`;
 const paint=p=>{
  if(p.parts)return p.parts.map(paint).join('');
  const d=text(p.segs),[shade,base,light]=p.tones;
  if(p.line)return`<path d="${d}" fill="none" stroke="${base}" stroke-width="${num(p.line)}" stroke-linecap="round" stroke-linejoin="round"/>`;
  const edge=(o,colour)=>colour&&o?`<path d="M-99-99H199V199H-99Z${text(moved(p.segs,{x:o,y:o*1.1}))}" fill="${colour}" fill-rule="evenodd"/>`:'';
  const inside=edge(-p.rim[1],shade)+edge(p.rim[0],light)+p.kids.map(k=>ink(k)+paint(k)).join(''),body=`<path d="${d}" fill="${base}"/>`;
  if(!inside)return body;
  const clip=`${id}-${++clips}`;
  defs+=`<clipPath id="${clip}"><path d="${d}"/></clipPath>`;
  return`${body}<g clip-path="url(#${clip})">${inside}</g>`;
 };
 const art=fit(parts).map(p=>ink(p)+paint(p)).join('');
 return`<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96">${defs?`<defs>${defs}</defs>`:''}<g id="${id}">${art}</g></svg>\n`;
}

// outlines in words
function poly(pts,r=2){
 return pts.map((b,i)=>{
  const a=pts.at(i-1),c=pts[(i+1)%pts.length],d1=Math.hypot(a[0]-b[0],a[1]-b[1]),d2=Math.hypot(c[0]-b[0],c[1]-b[1]),k=Math.min(r,d1/2,d2/2),on=(q,d)=>`${num(b[0]+(q[0]-b[0])*k/d)} ${num(b[1]+(q[1]-b[1])*k/d)}`;
  return`${i?'L':'M'}${on(a,d1)}Q${num(b[0])} ${num(b[1])} ${on(c,d2)}`;}).join('')+'Z';
}
/** Rectangle, corners cut by c. */
const box=(x,y,w,h,c=0,r=1.5)=>poly(c?[[x+c,y],[x+w-c,y],[x+w,y+c],[x+w,y+h-c],[x+w-c,y+h],[x+c,y+h],[x,y+h-c],[x,y+c]]:[[x,y],[x+w,y],[x+w,y+h],[x,y+h]],r);
const disc=(x,y,r)=>`M${num(x-r)} ${num(y)}A${num(r)} ${num(r)} 0 1 1 ${num(x+r)} ${num(y)}A${num(r)} ${num(r)} 0 1 1 ${num(x-r)} ${num(y)}Z`;
const star=(x,y,R,r,n,turn=-90,soft=1.5)=>poly(Array.from({length:2*n},(_,i)=>polar(x,y,i%2?r:R,turn+i*180/n)),soft);
/** Crescent on the circle round x, y, from angle -a to a, open to the left. */
const crescent=(x,y,R,a,thick)=>{const [px,py]=polar(x,y,R,-a),h=y-py,s=x+R-px-thick,R2=(h*h+s*s)/(2*s);
 return`M${num(px)} ${num(py)}A${R} ${R} 0 0 1 ${num(px)} ${num(2*y-py)}A${num(R2)} ${num(R2)} 0 0 0 ${num(px)} ${num(py)}Z`;};
/** Trail of a swing round x, y: pointed at angle a, thick at angle b. */
const trail=(x,y,R,a,b,thick)=>{const at=(r,t)=>polar(x,y,r,t).map(num).join(' ');
 return`M${at(R,a)}A${R} ${R} 0 0 1 ${at(R,b)}L${at(R-thick,b)}C${at(R-thick*1.02,b+(a-b)*.35)} ${at(R-thick*.72,b+(a-b)*.72)} ${at(R,a)}Z`;};
/** Lightning along a way: at(t, u) is the point at t of 1, u aside; one width per corner. */
const jag=(at,widths,sway=8)=>{const n=widths.length-1,one=[],two=[];
 for(let k=0;k<n;k++){const a=k/n,b=(k+1)/n,i=k?.05:0,j=k<n-1?.05:0;one.push(at(a-i,sway+widths[k]/2),at(b-j,-sway+widths[k+1]/2));two.unshift(at(b+j,-sway-widths[k+1]/2),at(a+i,sway-widths[k]/2));}
 return poly([...one,...two],1);};

// ======== colours: [shade, base, light] ========

const C={
 steel:['#8791ab','#bcc5d8','#f4f7fc'],iron:['#4d5771','#7a859f','#b4bdd0'],copper:['#7d3b1f','#bf6a3a','#eba676'],brass:['#8a5a22','#c58a35','#f0c060'],gold:['#b9701f','#f3bd45','#ffe9a6'],
 wood:['#4a2d1a','#74482a','#9c6a3d'],leather:['#5f3b22','#8f5c34','#bb8654'],parchment:['#b7a27a','#efe2c4','#fffaf0'],stone:['#4a536c','#717b94','#a9b1c4'],skin:['#b97f58','#e2b089','#f9d3b0'],
 blue:['#2a3f78','#3f5ca6','#6f8fd8'],teal:['#1f5a5c','#2f7f7c','#5fb3a8'],red:['#8a2428','#cf443e','#f58a78'],shadow:['#33405f','#56688f','#8296bd'],slate:['#2a3147','#3c4663','#4d5878'],
 // elements and effects; air is the plain blow
 air:['#8f9dbd','#dfe6f4','#ffffff'],fire:['#c8372d','#f08a2c','#ffd267'],ice:['#3f8fcb','#86cff5','#eefaff'],bolt:['#c98d1a','#f8d048','#fffce0'],poison:['#41762a','#83c648','#dcf8b8'],
 blood:['#7a1a22','#d03a3c','#ff9a8c'],arcane:['#57379c','#946ade','#dccbff'],heal:['#23804f','#4fc987','#d6ffe6'],
 coal:['#322d3a','#5b5465','#b0a6b5'],ember:['#d8431f','#ff9a2e','#ffe08a'],
 silver:['#8499c0','#d3deee','#ffffff'],night:['#1c4a70','#2b7099','#5fb4d6'],crystal:['#3c9cc6','#7fdaf3','#e2f9ff']};

// ======== motifs, drawn round 0, 0 ========

/** Blade upwards. */
const blade=(len,w,t=C.steel)=>[fill(poly([[-w/2,0],[-w/2,-len+w*.62],[0,-len],[w/2,-len+w*.62],[w/2,0]],1.5),t[0]),
 flat(poly([[-w/2,0],[-w/2,-len+w*.62],[0,-len],[0,0]],.8),t[2]),flat(poly([[-w*.17,0],[-w*.17,-len+w*.85],[w*.17,-len+w*.85],[w*.17,0]],.6),t[1])];
const hilt=(w,{grip=20,t=C.brass,g=C.wood}={})=>[fill(box(-5.5,2,11,grip,0,1),g,{rim:[3,0]}),...[9,15,21].filter(y=>y<grip).map(y=>flat(box(-5.5,y,11,2.6,0,0),g[0])),
 fill(disc(0,grip+5,6.2),t,{rim:[2.4,3]}),fill(poly([[-w,-5],[-w*.6,-7.5],[w*.6,-7.5],[w,-5],[w*.8,4.5],[-w*.8,4.5]],2.5),t,{rim:[2.6,3]})];
const sword=(len,w,{t,guard=w+4,...o}={})=>[...blade(len,w,t),...hilt(guard,o)];
/** Blades made of the elements. */
const edge={
 fire:[fill('M-12 0C-18-16-6-22-12-36C-16-46-8-52-12-62C0-58 2-66 4-78C12-66 10-56 16-48C20-40 10-34 14-24C18-14 14-6 12 0Z',C.fire[0]),flat('M-7 0C-11-14 0-20-6-34C-9-44-3-48-4-56C4-54 5-60 6-66C10-56 6-50 11-44C13-36 5-32 8-22C11-12 9-6 7 0Z',C.fire[1]),flat('M-3 0C-4-14 3-20 0-32C-1-40 2-44 3-50C6-42 6-40 6-34C6-28 1-26 3-16C4-8 4-4 3 0Z',C.fire[2])],
 ice:[fill(poly([[-12,0],[-18,-16],[-9,-24],[-16,-42],[-7,-50],[2,-76],[9,-50],[17,-40],[9,-26],[17,-14],[12,0]],1),C.ice[1]),flat(poly([[-12,0],[-18,-16],[-9,-24],[-16,-42],[-7,-50],[2,-76],[-1,0]],.8),C.ice[2]),flat(poly([[9,-50],[17,-40],[9,-26],[17,-14],[12,0],[5,0],[4,-46]],.8),C.ice[0])],
 bolt:[fill(poly([[-10,0],[-2,-26],[-16,-24],[0,-80],[16,-76],[8,-44],[20,-46],[10,0]],1),C.bolt[1]),flat(poly([[-10,0],[-2,-26],[-16,-24],[0,-80],[8,-78],[-3,-35],[8,-36],[-2,0]],.8),C.bolt[2]),flat(poly([[20,-46],[10,0],[5,0],[13,-45]],.5),C.bolt[0])],
 poison:[fill('M-11 0L-12-18L-18-22L-12-32L-13-44L-18-50L-10-58C-6-68 0-76 10-80C14-60 14-30 11 0Z',C.poison)]};
/** Hilt up, light still from the left. */
const down=(parts,x,y,r=0)=>put(parts,{x,y,r:180+r,flip:true});
/** Tip in the upper right corner. */
const slant=parts=>put(parts,{x:34,y:62,r:45});

const flameShape='M2 42C-23 42-33 26-27 5C-23 13-17 15-13 11C-17-9-7-30 12-42C10-24 31-8 31 14C31 32 20 42 2 42Z',dropShape='M0-42C12-20 28-6 28 12C28 30 16 42 0 42C-16 42-28 30-28 12C-28-6-12-20 0-42Z',
 boltShape=poly([[10,-44],[-28,4],[-6,6],[-16,44],[30,-10],[6,-12],[22,-44]],2),heartShape='M0 40C-28 20-40 4-40-13C-40-27-30-36-19-36C-10-36-4-31 0-24C4-31 10-36 19-36C30-36 40-27 40-13C40 4 28 20 0 40Z';
const flame=(t=C.fire)=>[fill(flameShape,t[0]),flat('M3 38C-16 38-24 26-21 13C-15 18-8 16-7 8C-8-9-1-22 9-31C9-17 26-4 26 14C26 30 17 38 3 38Z',t[1]),flat('M4 37C-7 37-12 28-8 18C-4 22 1 20 1 14C3 5 7 1 10-2C10 8 19 13 18 23C17 31 12 37 4 37Z',t[2]),flat('M4 36C-2 36-4 31-2 25C1 28 5 25 6 19C11 23 12 28 11 31C10 34 8 36 4 36Z','#fff3c4')];
const drop=t=>[fill(dropShape,t,{rim:[0,7]}),flat('M-4-22C-12-10-19 0-19 12C-19 19-16 25-12 28C-11 14-10-4-4-22Z',t[2])];
const bolt=()=>[fill(boltShape,C.bolt[1]),flat(poly([[10,-44],[-28,4],[-6,6],[-10,20],[2,-2],[-15,-3],[16,-44]],1),C.bolt[2]),flat(poly([[30,-10],[-16,44],[-13,30],[17,-7]],.8),C.bolt[0])];
const snow=(colour=C.ice[1],ink=4)=>join([0,60,120,180,240,300].flatMap(r=>put([line('M0 0V-39',colour,10,{ink}),line('M-12-37L0-25L12-37',colour,8,{ink})],{r})));
const heart=(t=C.red)=>[fill(heartShape,t,{rim:[5,9]})];
const skull=(t,eyes)=>[fill('M0-40C24-40 38-25 38-6C38 6 33 13 27 17V30L18 28L16 38H-16L-18 28L-27 30V17C-33 13-38 6-38-6C-38-25-24-40 0-40Z',t,{rim:[4,7]}),
 flat('M-27-6C-27-16-8-16-7-5C-6 4-12 9-18 9C-24 9-27 2-27-6Z',eyes),flat('M27-6C27-16 8-16 7-5C6 4 12 9 18 9C24 9 27 2 27-6Z',eyes),flat(poly([[0,7],[5,18],[-5,18]],1),eyes),...[-7,0,7].map(x=>flat(box(x-1.6,26,3.2,14),eyes))];
const plus=(t=C.heal)=>fill('M-14-40H14V-14H40V14H14V40H-14V14H-40V-14H-14Z',t[1],{kids:[[-14,-40,28],[-40,-14,26],[14,-14,26]].map(([x,y,w])=>flat(box(x,y,w,6,0,0),t[2])).concat([[-14,32,28],[-40,6,26],[14,6,26]].map(([x,y,w])=>flat(box(x,y,w,8,0,0),t[0])))});
const burst=(x,y,R,t,n=9,turn=-90)=>[fill(star(x,y,R,R*.56,n,turn),t[0]),flat(star(x,y,R*.78,R*.42,n,turn),t[1]),flat(star(x,y,R*.5,R*.26,n,turn),t[2])];
const bubbles=(t,...list)=>list.map(([x,y,r])=>fill(disc(x,y,r),t[1],{kids:[flat(disc(x-r*.3,y-r*.35,r*.42),t[2])]}));
const gem=(x,y,r,t)=>[fill(poly([[x-r,y],[x,y-r*1.2],[x+r,y],[x,y+r*1.2]],1),t[0],{ink:3}),flat(poly([[x-r,y],[x,y-r*1.2],[x,y+r*1.2]],.5),t[2]),flat(poly([[x-r*.4,y],[x,y-r*.6],[x+r*.4,y],[x,y+r*.6]],.5),t[1])];
/** The hero's sign. */
const lantern=(x,y,s,c=C.gold[1])=>put([line('M-5-21A6 6 0 1 1 5-21',c,3.6,{ink:0}),flat(poly([[-13,-11],[-7,-20],[7,-20],[13,-11]],1),c),flat('M-9-8H9L11 13H-11ZM0-4C-5 2-6 4-6 6A6 6 0 0 0 6 6C6 4 5 2 0-4Z',c),flat(box(-13,15,26,5),c)],{x,y,s});

const shieldShape='M0-42C12-34 24-31 35-31V-4C35 19 20 35 0 43C-20 35-35 19-35-4V-31C-24-31-12-34 0-42Z';
const shield=({t=C.steel,field=C.blue,cross=C.brass}={})=>[fill(shieldShape,t[0]),flat('M0-42C-12-34-24-31-35-31V-4C-35 19-20 35 0 43Z',t[2]),flat('M0-42C12-34 24-31 35-31V-4C35 19 20 35 0 43Z',t[1]),
 flat('M0-31C9-25 17-23 25-22V-3C25 13 14 25 0 31Z',field[0]),flat('M0-31C-9-25-17-23-25-22V-3C-25 13-14 25 0 31Z',field[1]),
 ...(cross?[flat(box(-5,-30,10,59),cross[1]),flat(box(-25,-10,50,10),cross[1]),flat(box(-5,-30,4,59),cross[2]),flat(box(-25,-10,50,3.6),cross[2]),fill(disc(0,-5,9),cross,{ink:3,rim:[2.4,3]})]:[])];
/** Spear upwards, its end at 0, 0. */
const spear=(t=C.steel,tassel=C.red,l=50)=>[fill(box(-5.5,-l,11,l),C.wood,{rim:[3,3]}),...put([...(tassel?[fill('M-6-2L-17 20L-7 16L0 27L7 16L17 20L6-2Z',tassel,{rim:[3,4]})]:[]),
 fill(poly([[0,-46],[18,-14],[7,2],[-7,2],[-18,-14]],1.5),t[0]),flat(poly([[0,-46],[-18,-14],[-7,2],[0,2]],1),t[2]),flat(poly([[0,-44],[5,-18],[0,2],[7,2],[9,-14]],.5),t[1])],{y:-l})];
/** Hammer with its handle up. */
const hammer=(t=C.steel,band=C.brass)=>[fill(box(-6.5,-46,13,30,0,1),C.wood,{rim:[3,4]}),fill(disc(0,-47,8.5),band,{rim:[2.5,3]}),fill(box(-41,-22,82,44,8),t,{rim:[5,8]}),...[-25,15].map(x=>fill(box(x,-22,10,44,0,0),band,{ink:2.6,rim:[3,4]}))];
const axe=()=>[fill(box(-5,-40,10,84,2),C.wood,{rim:[3,4]}),fill('M2-40C18-46 32-40 38-30C40-14 34 0 26 8C20-2 12-8 2-8Z',C.steel[1]),flat('M38-30C40-14 34 0 26 8C24 4 22 2 20 0C27-8 30-17 30-25Z',C.steel[2]),flat('M2-40C18-46 32-40 38-30L30-25C24-31 14-33 2-32Z',C.steel[2]),fill(box(-8,-41,14,35,2.5),C.brass,{rim:[2.6,3.5]})];
/** Wing to the left, rooted at 0, 0. */
const wing=(t=C.air)=>[...[[64,17,34],[55,16,13],[43,15,-8],[29,13,-30]].map(([l,w,r])=>put(fill(`M2-${w*.55}C${-l*.35}-${w*.9} ${-l*.8}-${w*.75} ${-l}-${w*.2}C${-l*.8} ${w*.7} ${-l*.3} ${w*.75} 2 ${w*.55}Z`,t,{rim:[3,4]}),{r})),fill('M4-9C-6-14-18-10-18-2C-18 8-4 12 5 8Z',t,{ink:3,rim:[3,4]})];
/** Small wing, up to the left. */
const pinion=(t=C.air)=>[fill('M6 8C-8 16-24 13-32 4C-28 4-25 2-24-1C-36-1-47-7-53-18C-48-16-44-17-41-19C-52-25-60-36-62-51C-40-49-16-40-2-22C6-12 10 0 6 8Z',t,{rim:[4,6]}),line('M-41-19C-32-20-22-18-14-13M-24-1C-18-1-12-2-8-4',t[0],3.4,{ink:0})];
/** Steel fist round a hilt that runs along the y axis. */
const fist=()=>[fill('M-21-13C-21-19 21-19 22-12V8C22 16 14 20 6 20H-8C-17 20-21 15-21 8Z',C.steel,{rim:[0,5]}),...[0,1,2,3].map(i=>fill(box(-24+i*12,[-15,-18,-17,-13][i],12.5,21,3.5,2.5),C.steel,{ink:2.6,rim:[2.6,3]})),fill('M-22 8C-24 0-16-2-10 0L10 5C17 7 16 16 9 16L-10 14C-17 14-21 13-22 8Z',C.steel,{ink:3,rim:[2.6,3]})];
/** Cloaked figure, feet at 0, 0. */
const face=eyes=>[flat('M-12-64C-12-76 12-76 12-64C12-50 5-42 0-42C-5-42-12-50-12-64Z',INK),flat(disc(-5,-62,3.4),eyes),flat(disc(5,-62,3.4),eyes)];
const cloak=(t=C.shadow,eyes=C.gold[1])=>[fill('M0-86C17-86 24-71 21-56C33-48 36-24 34 0H-34C-36-24-33-48-21-56C-24-71-17-86 0-86Z',t,{rim:[4,7]}),...face(eyes)];
const spike=(x,h,w,r,t)=>put([fill(poly([[-w/2,0],[-w*.42,-h*.6],[-w*.06,-h],[w*.4,-h*.55],[w/2,0]],1.5),t[0]),flat(poly([[-w/2,0],[-w*.42,-h*.6],[-w*.06,-h],[w*.02,-h*.5],[-w*.05,0]],1),t[2]),flat(poly([[-w*.05,0],[w*.02,-h*.5],[-w*.06,-h],[w*.14,-h*.78],[w*.2,0]],.5),t[1])],{x,y:84,r});
const star5=(x,y,r,t=C.gold)=>fill(star(x,y,r,r*.48,5,-90,1.5),t,{rim:[r*.18+.4,r*.2+.6]});

// ======== the list ========

const icons=new Map();
/** family may end in "/variant": the element, or what else sets it apart. */
const into=(folder,prefix='')=>(id,what,family,...parts)=>icons.set(`${folder}/${prefix}${id}`,{what,family,parts});

// ---- skills, base_skill: a tree keeps its root's weapon; red bursts are force, repetition is number
const skill=into('skill','skill_');

// 重击: the sword at the end of its swing, the element in its trail; then the sword left standing in what it did
{const P=[22,60],swung=put(sword(58,22,{grip:14,guard:20}),{x:28,y:58,r:118}),stuck=down(sword(56,20,{guard:22,grip:18}),48,34);
skill(10100,'重击','strike',fill(trail(...P,62,-112,20,32),C.red),swung);
skill(10110,'烈焰重击','strike/fire',join(fill(trail(...P,68,-96,20,22),C.fire[1]),fill(trail(...P,54,-122,20,24),C.fire[1]),fill(trail(...P,38,-84,20,18),C.fire[1])),flat(trail(...P,63,-70,20,12),C.fire[2]),flat(trail(...P,48,-100,20,11),C.fire[2]),swung);
skill(10111,'余烬','strike/fire',put(flame(),{x:25,y:64,s:.7,r:-8}),put(flame(),{x:71,y:62,s:.76,flip:true,r:8}),stuck,put(flame(),{x:48,y:74,s:.5}),bubbles(C.fire,[12,30,4.5],[83,18,5]));
skill(10120,'雷霆重击','strike/lightning',fill(jag((t,u)=>polar(...P,54+u,-112+136*t),[5,17,22,24]),C.bolt),swung);
skill(10121,'麻痹','strike/lightning',put(bolt(),{x:18,y:66,s:.68,r:24}),put(bolt(),{x:78,y:66,s:.68,r:-24,flip:true}),stuck);
skill(10130,'寒冰重击','strike/ice',join([[-110,60,10],[-78,72,13],[-44,74,14],[-10,70,13]].map(([a,R,w])=>fill(poly([polar(...P,R,a),polar(...P,R*.66,a-w),polar(...P,20,a+6),polar(...P,R*.66,a+w)],1),C.ice))),swung);
skill(10131,'冻结','strike/ice',spike(24,46,24,-26,C.ice),spike(74,50,24,24,C.ice),put(stuck,{y:-4}),spike(36,40,22,-6,C.ice),spike(62,34,24,8,C.ice));
skill(10140,'剧毒重击','strike/poison',fill(trail(...P,60,-104,20,32),C.poison),bubbles(C.poison,[34,4,7],[66,12,9],[84,34,6]),swung);
skill(10141,'蔓延之毒','strike/poison',stuck,fill('M8 86C4 76 14 68 22 70C24 58 38 56 44 64C50 56 66 56 68 68C78 64 92 72 88 84C86 94 12 96 8 86Z',C.poison),bubbles(C.poison,[24,54,6],[76,50,8]));
skill(10150,'蛮力','strike/force',fill(star(48,42,48,31,10,-90),C.red[1]),put(sword(46,22,{guard:24,grip:34}),{x:48,y:44}),put(fist(),{x:48,y:65,s:1.05}));
skill(10151,'撕裂','strike/blood',[0,22,44].map((x,i)=>put(fill(crescent(0,0,56,45,12),C.blood),{x:x-14,y:46-i*3})),put(drop(C.blood),{x:80,y:78,s:.32}));}

// 跳斩: a winged sword diving
{const dive=(b,t)=>[[false,true].map(flip=>put(pinion(t),{x:flip?53:43,y:44,r:flip?-8:8,s:.86,flip})),down(b,48,40)];
skill(10200,'跳斩','leap',dive(sword(56,25,{guard:20,grip:12})));
skill(10210,'地裂','leap/area',fill(poly([[2,68],[18,56],[78,56],[94,68],[84,94],[12,94]]),C.stone[0]),flat(poly([[2,68],[18,56],[78,56],[94,68],[88,76],[8,76]],1),C.stone[2]),
 fill(poly([[48,58],[62,66],[54,74],[68,94],[50,94],[40,80],[46,73],[32,66]],1),C.fire[1],{ink:3,kids:[flat(poly([[48,58],[55,66],[49,74],[59,94],[51,88],[45,79],[48,72],[41,66]],.5),C.fire[2])]}),down(sword(50,20,{guard:22,grip:16}),48,18));
skill(10211,'大地裂','leap/area',spike(22,50,22,-24,C.stone),spike(74,50,22,24,C.stone),spike(36,66,24,-10,C.stone),spike(62,64,24,10,C.stone),spike(48,80,26,0,C.stone),
 fill(poly([[2,84],[18,76],[30,82],[44,74],[58,82],[72,76],[94,84],[78,93],[62,89],[46,95],[30,89],[16,93]],1),C.fire[1],{kids:[flat(poly([[16,84],[30,85],[44,80],[58,85],[78,84],[60,88],[46,90],[32,88]],1),C.fire[2])]}));
skill(10220,'雷跃','leap/lightning',dive([...put(bolt(),{x:2,y:-42,s:.98,r:180,flip:true}),...hilt(20,{grip:12})],C.bolt));
skill(10221,'雷暴','leap/lightning',put(bolt(),{x:20,y:64,s:.5}),put(bolt(),{x:80,y:64,s:.5}),put(bolt(),{x:50,y:68,s:.78}),fill('M22 50C8 50 4 36 14 28C12 12 32 6 42 14C52 0 76 6 76 22C92 22 96 44 80 50Z',C.shadow,{rim:[4,7]}));}

// 冲锋: the shield in front
{const front=put(shield(),{x:62,y:48,s:.86,r:8}),lick=(d,c,[y,s,r])=>put(fill(d,c,{ink:c===C.fire[0]?4:0}),{x:62,y,s,r});
skill(10300,'冲锋','charge',[[2,28,40],[-6,48,50],[4,68,42]].map(([x,y,l])=>fill(poly([[x,y],[x+l*.55,y-6],[x+l,y-6],[x+l,y+6],[x+l*.55,y+6]],1),C.air,{rim:[2.5,3]})),front);
skill(10310,'连续冲锋','charge/number',put(shield({t:C.iron,cross:null,field:C.shadow}),{x:22,y:48,s:.62,r:8}),put(shield({t:C.iron,field:C.shadow}),{x:42,y:48,s:.76,r:8}),put(shield(),{x:68,y:48,s:.9,r:8}));
skill(10311,'疾冲','charge/speed',put(wing(),{x:50,y:52,s:.94,r:10}),front);
skill(10320,'炽焰冲锋','charge/fire',join([[22,.86,-66],[50,1.2,-90],[74,.8,-108]].map(a=>lick('M0 0C-22 0-26-20-18-34C-14-48-2-58 0-70C4-58 16-48 20-32C24-16 18 0 0 0Z',C.fire[0],a))),[[27,.8,-68],[50,1.1,-90],[70,.74,-106]].map(a=>lick('M0 0C-16 0-18-16-14-28C-10-44-4-54 0-62C4-54 12-40 14-28C17-14 14 0 0 0Z',C.fire[1],a)),
 lick('M0 0C-12 0-13-16-9-28C-6-44-2-54 0-62C2-54 8-40 9-28C11-14 10 0 0 0Z',C.fire[2],[50,.9,-90]),front);
skill(10321,'创伤','charge/blood',put(shield({field:C.blood}),{x:38,y:48,s:.92,r:-6}),[[76,22,.34,-140],[88,46,.4,-100],[78,74,.36,-40]].map(([x,y,s,r])=>put(drop(C.blood),{x,y,s,r})));}

// 投矛
{const thrown=(p,x=12,y=84,s=1)=>put(p,{x,y,s,r:45});
skill(10400,'投矛','spear',thrown(spear(C.steel,C.red,46)));
skill(10410,'多重投矛','spear/number',thrown(spear(C.steel,null,34),-12,72),thrown(spear(C.steel,null,34),24,108),thrown(spear(C.steel,null,34),8,88,1.1));
skill(10411,'重创','spear/blood',thrown(spear(),8,88,1.06),put([...heart(C.blood),flat(poly([[2,-26],[-8,-8],[6,2],[-5,18],[0,42],[4,20],[15,4],[2,-8]],.5),INK)],{x:44,y:52,s:.72}));
skill(10420,'毒矛','spear/poison',thrown(spear(C.poison,C.poison)),[[74,56,.36],[89,48,.26],[57,71,.26]].map(([x,y,s])=>put(drop(C.poison),{x,y,s})));
skill(10421,'诅咒','spear/curse',thrown(spear(C.arcane,null),8,88,1.06),put(skull(['#8f6cc9','#e4d6fb','#ffffff'],'#3a1f6e'),{x:42,y:54,s:.76}));}

// 落锤: what it brings is below the head
{const fall=(p,x,y)=>put(p,{x,y,r:-14});
skill(10500,'落锤','hammer',[[50,34,0],[39,26,1],[27,17,2]].map(([R,r,i])=>fill(poly([[54,44],...Array.from({length:9},(_,k)=>polar(54,58,k%2?r:R,k*14+28))],1.5),C.air[i],{ink:i?0:4})),fall(hammer(),48,48));
skill(10510,'熔火落锤','hammer/fire',put(flame(),{x:14,y:26,s:.72,r:-12}),put(flame(),{x:80,y:18,s:.76,r:10,flip:true}),fall(hammer(C.fire,C.iron),46,58));
skill(10511,'汲取','hammer/life',fall(hammer(),54,46),put(heart(),{x:32,y:74,s:.6}));
skill(10520,'雷光落锤','hammer/lightning',put(bolt(),{x:12,y:20,s:.78,r:-6,flip:true}),put(bolt(),{x:80,y:10,s:.78}),fall(hammer(C.steel,C.bolt),46,58));
skill(10521,'震慑','hammer/stun',fall(hammer(),48,52),star5(14,72,14),star5(48,86,16),star5(84,62,14));}

// 旋风连击
{const spin=t=>[0,180].map(r=>fill(trail(48,48,46,r-176,r-41,15),t)),
 ring=(x,y,w,h)=>fill(`M${x-w/2} ${y}C${x-w/2} ${y-h*.9} ${x+w/2} ${y-h*.9} ${x+w/2} ${y-h*.2}C${x+w/2} ${y+h*.7} ${x-w*.1} ${y+h} ${x-w*.36} ${y+h*.6}C${x-w*.5} ${y+h*.4} ${x-w/2} ${y+h*.2} ${x-w/2} ${y}Z`,C.air,{rim:[3,5]});
skill(10600,'旋风连击','whirl',spin(C.air),put(sword(58,20,{guard:17,grip:12}),{x:34,y:62,r:45}));
skill(10610,'飓风','whirl/number',ring(44,84,22,12),ring(52,70,40,14),ring(44,52,60,16),ring(50,32,76,18),ring(48,14,88,16));
skill(10611,'旋风牵引','whirl/pull',ring(46,84,24,13),ring(50,68,38,15),ring(45,49,54,17),ring(48,27,68,18),[false,true].map(flip=>put(fill(poly([[36,56],[18,38],[18,49],[2,49],[2,63],[18,63],[18,74]],1.5),C.gold),{x:flip?96:0,flip})));
skill(10620,'寒风','whirl/ice',spin(C.ice),put([snow(),flat(disc(0,0,10),C.ice[2])],{x:48,y:48,s:.62}));
skill(10621,'迟缓','whirl/ice',fill('M8 84C4 74 12 66 22 66L70 68C76 66 78 56 78 48C78 40 90 40 92 50C94 66 90 86 72 88H14Z',C.shadow),fill(disc(40,46,31),C.ice,{rim:[5,7]}),line('M40 46C46 40 52 48 46 54C38 62 24 54 26 42C28 28 46 24 56 34',INK,4,{ink:0}),line('M82 44L80 30M88 46L94 34',C.shadow[1],3.5));}

// 冲击波
{const wave=(x,R,thick,y=48,t=C.air)=>fill(crescent(x,y,R,66,thick),t,{rim:[4,6]});
skill(10700,'冲击波','wave',wave(-2,28,13),wave(6,44,19),wave(14,62,26));
skill(10710,'缴械','wave/break',wave(-14,28,13,46),wave(-10,46,19,46),put(sword(20,22,{guard:22,grip:18}),{x:60,y:66,r:12}),put(blade(38,22),{x:64,y:36,r:52}));
skill(10711,'破防','wave/break',[false,true].map(flip=>put([fill('M2-42C14-34 24-31 35-31V-4C35 19 20 35 2 43L8 24L-2 8L8-8L-2-24Z',flip?C.steel[2]:C.steel[1]),flat('M8-26C14-23 19-22 25-22V-3C25 11 18 22 8 28L14 22L6 8L15-8L6-22Z',C.blue[flip?1:0])],{x:flip?30:66,y:46,r:flip?-12:12,s:.94,flip})),wave(-6,60,19));
skill(10720,'回旋波','wave/return',wave(34,27,12,52),wave(33,14,7,52),line('M66 14A40 40 0 1 1 20 22',C.gold[1],11),fill(poly([[2,30],[12,0],[36,24]]),C.gold));
skill(10721,'强波','wave/force',burst(62,48,46,C.red,11,0),wave(-18,44,19),wave(-8,62,26));}

// 分身
{const stab=(b,eyes,...more)=>[put(cloak(C.shadow,eyes),{x:40,y:92,s:1.04}),put([...b,...hilt(20,{grip:13})],{x:52,y:78,r:38,s:.92}),...more];
skill(10800,'分身','double',put(cloak(C.arcane,'#fff'),{x:66,y:84,s:.84}),put(cloak(),{x:36,y:92}));
skill(10810,'烈焰分身','double/fire',put(flame(),{x:22,y:30,s:.74,r:-16}),put(flame(),{x:76,y:32,s:.68,r:14,flip:true}),put(flame(),{x:50,y:22,s:.9}),put(cloak(C.fire,C.fire[2]),{x:48,y:96,s:.94}));
skill(10811,'引燃','double/fire',stab(edge.fire,C.fire[2]));
skill(10820,'剧毒分身','double/poison',put([fill('M0-86C17-86 24-71 21-56C33-48 36-26 35-2C35 8 23 9 23 0C22-6 16-6 16 0V10C16 19 4 19 4 10V2C3-4-3-4-3 2V5C-3 13-14 13-14 5V-1C-15-7-21-7-21-1C-22 8-35 7-35-4C-36-26-33-48-21-56C-24-71-17-86 0-86Z',C.poison,{rim:[4,7]}),...face(C.poison[2])],{x:48,y:80}),bubbles(C.poison,[14,24,7],[82,16,9]));
skill(10821,'蚀毒','double/poison',stab(edge.poison,C.poison[2],put(drop(C.poison),{x:84,y:74,s:.3}),put(drop(C.poison),{x:98,y:56,s:.22})));
skill(10830,'双重分身','double/number',put(cloak(C.arcane,'#fff'),{x:20,y:84,s:.8}),put(cloak(C.arcane,'#fff'),{x:76,y:84,s:.8}),put(cloak(),{x:48,y:92}));
skill(10831,'坚定分身','double/guard',put(cloak(C.stone),{x:48,y:92}),put(shield({t:C.gold}),{x:56,y:66,s:.6}));}

// ---- passive skills: masteries on medals, affinities as orbs
{const medal=[fill(disc(48,48,42),C.brass),flat(disc(48,48,31),'#7b2a2c'),flat(disc(49,50,30),'#a2383a')],
 orb=(t,mark)=>[fill(disc(48,48,42),t,{rim:[6,10]}),put(mark,{x:48,y:48,s:.7})];
skill(20100,'剑术精通','mastery',medal,put(sword(56,22,{guard:22,grip:16}),{x:36,y:60,r:45}));
skill(20200,'斧术精通','mastery',medal,put(axe(),{x:44,y:50,r:30,s:1.1}));
skill(20300,'锤术精通','mastery',medal,put(hammer(),{x:54,y:36,r:210,s:.8,flip:true}));
skill(20400,'火焰亲和','affinity/fire',orb(C.fire,flat(flameShape,'#fff6dc')));
skill(20500,'冰霜亲和','affinity/ice',orb(C.ice,snow('#fff',0)));
skill(20600,'闪电亲和','affinity/lightning',orb(C.bolt,flat(boltShape,'#fff')));
skill(20700,'毒素亲和','affinity/poison',orb(C.poison,flat(dropShape,'#fff')));}
skill(20800,'坚韧','body',put([fill(heartShape,C.steel,{rim:[5,8],kids:[fill(box(-44,-14,88,13,0,0),C.brass,{ink:3,rim:[3,4]})]}),[[-24,10],[-6,24],[24,10],[6,24],[-26,-25],[26,-25]].map(([x,y])=>flat(disc(x,y,2.8),INK))],{x:48,y:48}));
skill(20900,'护甲','guard',fill('M14 14L31 6C36 20 60 20 65 6L82 14C80 28 82 36 92 44L82 58C84 70 82 80 78 90H18C14 80 12 70 14 58L4 44C14 36 16 28 14 14Z',C.steel,{rim:[5,8]}),fill('M31 6C36 20 60 20 65 6L72 9C66 30 30 30 24 9Z',C.brass,{ink:3,rim:[3,3]}),line('M48 26V60',C.steel[0],4,{ink:0}),line('M24 50C30 60 42 60 48 52C54 60 66 60 72 50',C.steel[0],4,{ink:0}),fill(box(14,68,68,12,0),C.brass,{ink:3,rim:[3,4]}));
skill(21000,'迅捷','speed',put(wing(),{x:70,y:50}));
skill(21100,'凶猛','fury',fill(poly([[8,10],[32,24],[48,20],[64,24],[88,10],[86,42],[94,56],[78,66],[68,88],[28,88],[18,66],[2,56],[10,42]]),C.stone),flat(poly([[15,22],[27,30],[17,38]],1),C.stone[0]),flat(poly([[81,22],[69,30],[79,38]],1),C.stone[0]),flat(poly([[48,40],[60,60],[70,64],[62,84],[34,84],[26,64],[36,60]]),C.stone[2]),
 flat(poly([[18,42],[41,52],[36,59],[24,57]],1),C.gold[1]),flat(poly([[78,42],[55,52],[60,59],[72,57]],1),C.gold[1]),flat(poly([[34,68],[48,64],[62,68],[58,86],[38,86]]),'#7a1a22'),[[36,42],[60,54]].map(([a,b])=>flat(poly([[a,67],[b,66],[(a+b)/2,79]],.5),'#fff')),flat(poly([[39,55],[57,55],[48,64]],1.5),INK));
skill(21110,'残忍','fury/blood',put([fill('M-10 0L-14-10L-9-16L-14-26L-9-32L-13-42L-7-48C-6-58 0-66 8-72C14-50 13-24 10 0Z',C.steel),...hilt(21,{grip:16,g:C.red})],{x:34,y:62,r:45}),put(drop(C.blood),{x:72,y:66,s:.42}),put(drop(C.blood),{x:54,y:82,s:.28}));
skill(21200,'盾御','guard',fill('M48 4C72 4 84 18 82 38C80 62 64 84 48 94C32 84 16 62 14 38C12 18 24 4 48 4Z',C.brass),fill('M48 14C66 14 74 24 73 39C71 58 59 74 48 82C37 74 25 58 23 39C22 24 30 14 48 14Z',C.teal,{ink:3,rim:[0,6],kids:[26,50].map(y=>flat(poly([[20,y],[48,y+16],[76,y],[76,y+11],[48,y+27],[20,y+11]],.5),C.parchment[1]))}));
skill(21300,'吸血','life/blood',fill('M48 34L42 18L37 33C27 32 16 24 8 8C1 24 0 42 5 58C10 49 18 49 22 56C24 64 30 66 36 64C38 74 42 81 48 88C54 81 58 74 60 64C66 66 72 64 74 56C78 49 86 49 91 58C96 42 95 24 88 8C80 24 69 32 59 33L54 18Z',['#6e1c26','#bb3640','#f07a66']),flat(disc(42,44,3.8),C.gold[2]),flat(disc(54,44,3.8),C.gold[2]),flat(poly([[42,52],[47,52],[44.500,60]],.5),'#fff'),flat(poly([[54,52],[49,52],[51.500,60]],.5),'#fff'));
skill(21400,'强健','body',fill('M88 88H30C14 88 6 79 8 64L16 32C12 23 14 10 24 8H42C52 8 54 17 52 25C50 33 44 36 40 36L38 52C44 40 58 34 68 38C76 42 79 48 80 54L88 54Z',C.skin,{rim:[4,8]}),flat('M15 33L41 36L39 42L14 38Z',C.skin[0]),line('M26 10V21M34 10V21M42 11V21',C.skin[0],3,{ink:0}),line('M38 52C34 60 36 66 44 68',C.skin[0],4,{ink:0}),fill(poly([[76,46],[92,46],[94,94],[78,94]]),C.brass));
skill(21500,'专注','mind',[0,1,2,3,4,5,6].map(i=>line(`M${polar(48,66,45,-150+i*20).join(' ')}L${polar(48,66,56,-150+i*20).join(' ')}`,C.gold[1],6)),fill('M4 56C20 32 34 26 48 26C62 26 76 32 92 56C76 80 62 86 48 86C34 86 20 80 4 56Z',C.parchment,{rim:[0,6]}),fill(disc(48,56,19),C.blue,{ink:3.4}),flat(disc(48,56,9),INK),flat(disc(41,49,5),'#fff'));

// ---- arcanes: single emblems for the violet slots
{const shard=[fill(poly([[0,-48],[22,4],[12,40],[-12,40],[-22,4]]),C.ice[1]),flat(poly([[0,-48],[-22,4],[-12,40],[-3,40],[-6,2]],1),C.ice[2]),flat(poly([[0,-48],[22,4],[12,40],[8,2]],1),C.ice[0])],
 mark=c=>[flat(poly([[-7,6],[-7,-26],[0,-38],[7,-26],[7,6]],1),c),flat(box(-14,4,28,6,0,1),c),flat(box(-3.5,9,7,13,0,1),c)];
{const lilac=['#946ade','#cdb4ff','#ffffff'];
skill(101,'奥术箭','arcane/arcane',put([fill(box(-8,-22,16,56,0,0),C.parchment[2]),fill(poly([[0,-56],[33,-8],[0,-22],[-33,-8]]),lilac),[false,true].map(flip=>put(fill(poly([[-7,8],[-7,36],[-30,54],[-30,28]],1.5),lilac),{flip}))],{r:45}));}
skill(102,'燃烧附魔','arcane/fire',fill(flameShape,C.fire[0]),flat('M3 38C-16 38-24 26-21 13C-15 18-8 16-7 8C-8-9-1-22 9-31C9-17 26-4 26 14C26 30 17 38 3 38Z',C.fire[1]),put(mark('#fffbe6'),{x:2,y:16,s:.86}));
skill(103,'冻结奥术','arcane/ice',snow(),[0,300,240].map(r=>put(line('M-1.500-8V-38',C.ice[2],4,{ink:0}),{r})),flat(star(0,0,14,12,3),C.ice[2]));
skill(104,'免疫护体','arcane/guard',fill('M48 4C62 13 75 16 88 16V46C88 70 70 84 48 92C26 84 8 70 8 46V16C21 16 34 13 48 4Z',C.arcane,{rim:[5,9]}),star5(48,48,27));
skill(105,'治愈奥术','arcane/life',plus(),put(flat(heartShape,'#fff'),{y:1,s:.42}));
skill(106,'冰锥','arcane/ice',[[66,18,.5],[84,44,.44],[42,54,1]].map(([x,y,s])=>put(shard,{x,y,s,r:225,flip:true})));
skill(107,'落雷','arcane/lightning',burst(46,84,34,C.bolt),put(bolt(),{x:50,y:42,s:1.08}));
skill(108,'淬毒附魔','arcane/poison',fill(dropShape,C.poison,{rim:[0,7]}),put(mark('#f4ffe0'),{y:4,r:180,s:.86}));}

// ---- resources, base_resource
const res=into('res','icon_');
{const coin=[fill(disc(0,0,42),C.gold,{rim:[5,8]}),flat(disc(0,0,29),C.brass[1]),flat(disc(1.5,2,28),'#d99a35'),flat(poly([[0,-24],[16,0],[0,24],[-16,0]]),C.gold[2]),flat(poly([[0,-24],[16,0],[0,24]],1),C.gold[1])];
res('jinbi','金币 101','currency',coin);}
res('zuanshi','钻石 102','currency',fill(poly([[26,12],[70,12],[92,38],[48,88],[4,38]],3),C.ice[0]),
 [['#ffffff',[26,12],[48,12],[34,38],[4,38]],['#c9ecff',[48,12],[70,12],[62,38],[34,38]],['#6bbcee',[70,12],[92,38],[62,38]],['#8fd2f7',[4,38],[34,38],[48,88]],['#4aa3d8',[34,38],[62,38],[48,88]],['#2f78b5',[62,38],[92,38],[48,88]]].map(([c,...p])=>flat(poly(p,1),c)));
res('tiekuang','铁矿石 106','material',fill(poly([[8,62],[14,34],[36,14],[62,18],[86,44],[84,74],[54,88],[20,84]],3),C.stone[0]),flat(poly([[8,62],[14,34],[36,14],[44,42],[28,62]],1),C.stone[2]),flat(poly([[36,14],[62,18],[68,44],[44,42]],1),'#c3cada'),flat(poly([[28,62],[44,42],[68,44],[62,72],[40,80]],1),C.stone[1]),
 [[[46,46],[62,48],[58,64],[44,60]],[[20,46],[30,34],[35,46],[26,55]],[[50,21],[60,24],[61,34],[50,32]],[[70,54],[80,50],[76,66],[67,68]]].map(p=>[flat(poly(p,1),'#b9561f'),flat(poly([p[0],p[1],[(p[1][0]+p[3][0])/2,(p[1][1]+p[3][1])/2],p[3]],.5),'#f0984a')]));
res('jingyan','经验 200','progress',fill(star(48,50,46,21,5,-90,3),C.ice[1]),[0,1,2,3,4].map(i=>{const a=i*72-90,tip=polar(48,50,46,a);return[flat(poly([[48,50],polar(48,50,21,a-36),tip],.5),i<1||i>2?'#e6f6ff':'#8fd2f7'),flat(poly([[48,50],tip,polar(48,50,21,a+36)],.5),i<1||i>3?'#8fd2f7':'#4aa3d8')];}));
res('tili','体力 201','progress',fill(poly([[16,-46],[-40,8],[-9,10],[-24,46],[42,-14],[11,-16],[36,-46]],2.5),C.poison[1]),flat(poly([[16,-46],[-40,8],[-9,10],[-16,27],[5,-2],[-20,-2],[24,-46]],1),C.poison[2]),flat(poly([[42,-14],[-24,46],[-18,31],[26,-11]],.8),C.poison[0]));
{const ticket=[fill('M-44-26H44V-9A9 9 0 0 0 44 9V26H-44V9A9 9 0 0 0-44-9Z',C.parchment),line('M20-20V20',C.parchment[0],4,{ink:0}),flat(poly([[-12,-17],[2,0],[-12,17],[-26,0]],1.5),C.red[1]),flat(poly([[-12,-17],[2,0],[-12,17]],1),C.red[0])];
res('saodangquan','扫荡券 202','currency',put(ticket,{x:50,y:34,r:-34}),put(ticket,{x:46,y:58,r:-8}));}
res('jinengdian','技能点 999','progress',fill(poly([[12,14],[70,6],[88,14],[88,78],[30,90],[12,80]],3),C.arcane[0]),flat(poly([[30,84],[86,72],[86,78],[30,90],[14,80],[14,76]],1),C.parchment[1]),flat(poly([[30,87],[86,75],[86,78],[30,90],[14,80],[14,78]],1),C.parchment[0]),fill(poly([[30,22],[88,12],[88,72],[30,84]]),C.arcane,{ink:3}),fill(poly([[59,24],[74,46],[59,70],[44,50]],1.5),C.gold,{ink:3}));

// ---- items, base_item
const item=into('item','icon_');
{const royal=['#43276f','#7546bd','#a97bee'],guard=[['#33465f','#4f70a0','#86a8d4'],C.steel],
 posts=(m,y,b)=>[[8,20,21,11],[76,88,85,75]].map(([a,c,d,e])=>fill(poly([[a,y],[c,y],[d,b],[e,b]],1),m,{ink:3,rim:[3,4]})),
 lock=(m,y)=>[fill(box(37,y,22,26,5),m,{rim:[3,5]}),flat(disc(48,y+11,4.4),INK),flat(box(46,y+12,4,9,0,0),INK)],
 chest=(w,m)=>[fill(poly([[8,46],[88,46],[85,88],[11,88]],3),w,{rim:[0,6]}),flat(poly([[9,66],[87,66],[87,69],[9,69]],0),w[0]),posts(m,46,88),
  fill('M7 46C7 24 18 10 40 10H56C78 10 89 24 89 46Z',w,{rim:[5,6],kids:['M7 46C7 24 16 12 30 10L32 10C24 18 21 32 21 46Z','M89 46C89 24 80 12 66 10L64 10C72 18 75 32 75 46Z'].map(d=>fill(d,m,{ink:3,rim:[3,4]}))}),fill(box(4,41,88,11,3),m,{rim:[3,4]}),lock(m,36)],
 crate=(w,m,...gear)=>[gear,fill(poly([[8,56],[88,56],[85,94],[11,94]],3),w,{rim:[0,6]}),flat(poly([[9,75],[87,75],[87,78],[9,78]],0),w[0]),posts(m,56,94),fill(box(4,51,88,11,3),m,{rim:[3,4]}),lock(m,56)];
item('baoxiang1','普通装备补给箱 80001','chest',chest(...guard));
item('zhuangbeixiang2','shop picture of a chest below quality 4','chest',crate(C.wood,C.steel,down(sword(40,18,{guard:18,grip:16}),27,30,14),put(shield(),{x:62,y:36,s:.72})));
item('zhuangbeixiang1','shop picture of a chest from quality 4','chest',crate(royal,C.gold,down([...blade(40,18,C.ice),...hilt(19,{grip:16,t:C.gold,g:C.red})],25,30,14),fill(poly([[38,16],[51,32],[62,8],[73,32],[86,16],[82,60],[42,60]],1.5),C.gold),gem(62,42,7,C.red)));}
item(30001,'强化礼包 30001','gift',fill('M34 30C20 40 8 58 10 74C12 88 28 90 48 90C68 90 84 88 86 74C88 58 76 40 62 30Z',C.leather,{rim:[5,9]}),fill('M30 10C36 14 40 10 48 12C56 10 60 14 66 10L62 30H34Z',C.leather),fill(box(30,25,36,10,3),C.gold,{ink:3,rim:[3,4]}),fill(poly([[48,42],[68,62],[57,62],[57,80],[39,80],[39,62],[28,62]]),C.heal,{ink:3}));

// ---- equipment: 1 plain, 2 fine, 3 splendid
const equip=into('equipment');
equip('sword_1','weapon, sword, plain','sword',slant([fill(poly([[-10,0],[-10,-26],[-5,-30],[-10,-35],[-10,-52],[0,-64],[10,-52],[10,0]],1.5),C.iron[0]),flat(poly([[-10,0],[-10,-26],[-5,-30],[-10,-35],[-10,-52],[0,-64],[0,0]],1),C.iron[2]),flat(poly([[0,0],[0,-62],[5,-56],[5,0]],.5),C.iron[1]),...hilt(20,{t:C.iron,g:C.leather})]));
equip('sword_2','weapon, sword, fine','sword',slant([fill('M-9 0C-11-24-14-40-6-60C-2-70 8-76 20-78C22-58 18-24 10 0Z',C.steel,{rim:[0,8]}),flat('M-9 0C-11-24-14-40-6-60C-2-70 8-76 20-78C10-70 2-62 0-50C-3-34-1-14 0 0Z',C.steel[2]),...hilt(21,{grip:18,g:C.leather})]));
equip('sword_3','weapon, sword, splendid','sword',slant([...blade(76,26),fill(poly([[-4,-4],[-4,-54],[0,-60],[4,-54],[4,-4]],1),C.ice[1],{ink:2.4}),fill(box(-5.5,2,11,20),C.blue,{rim:[3,0]}),fill(disc(0,28,7),C.gold,{rim:[2.4,3]}),fill('M0-10C12-12 22-16 32-24C32-8 26 6 10 8H-10C-26 6-32-8-32-24C-22-16-12-12 0-10Z',C.gold,{rim:[3,4]}),...gem(0,-1,6.5,C.red)]));
{const held=p=>put(p,{r:42}),shaft=t=>fill(box(-6,0,12,58,2),t,{rim:[3,4]});
equip('hammer_1','weapon, hammer, plain','hammer',held([shaft(C.wood),fill(box(-30,-18,60,34,5),C.iron),fill(box(-9,-21,18,40),C.leather,{ink:3,rim:[3,4]})]));
equip('hammer_2','weapon, hammer, fine','hammer',held([shaft(C.leather),fill(disc(0,60,7.5),C.brass,{rim:[2.5,3]}),fill(poly([[-36,-22],[-20,-18],[20,-18],[36,-22],[36,20],[20,16],[-20,16],[-36,20]]),C.steel),fill(box(-10,-22,20,42,3),C.brass,{ink:3,rim:[3,5]})]));
equip('hammer_3','weapon, hammer, splendid','hammer',held([shaft(C.blue),fill(disc(0,60,8),C.gold,{rim:[2.5,3]}),fill(poly([[-42,-16],[-30,-25],[30,-25],[42,-16],[42,13],[30,22],[-30,22],[-42,13]]),C.steel),[-30,18].map(x=>fill(box(x,-25,12,47,0,0),C.gold,{ink:3,rim:[3,4]})),gem(0,-2,11,C.ice)]));}
{const held=p=>put(p,{r:36}),pommel=t=>fill(disc(0,48,7.5),t,{rim:[2.5,3]});
equip('axe_1','weapon, axe, plain','axe',held([fill(box(-5,-36,10,82,2),C.wood,{rim:[3,4]}),fill('M-8-34H6C16-38 26-40 34-42C38-28 38-14 34-2C26-8 16-12 6-14H-8Z',C.iron,{rim:[0,5]}),flat('M34-42C38-28 38-14 34-2L27-6C30-16 30-30 27-40Z',C.iron[2])]));
equip('axe_2','weapon, axe, fine','axe',held([fill(box(-5,-40,10,88,2),C.leather,{rim:[3,4]}),pommel(C.brass),fill('M2-42C18-50 34-44 42-34C46-14 38 8 24 18C22 4 14-6 2-8Z',C.steel[1]),flat('M42-34C46-14 38 8 24 18L22 8C32-2 36-16 33-30Z',C.steel[2]),flat('M2-42C18-50 34-44 42-34L33-30C26-36 14-38 2-36Z',C.steel[2]),fill(box(-10,-44,17,40,3),C.brass,{rim:[3,4]})]));
equip('axe_3','weapon, axe, splendid','axe',held([fill(box(-5,-40,10,88,2),C.red,{rim:[3,4]}),pommel(C.gold),[true,false].map(flip=>put([fill('M2-34C14-50 30-50 42-48C48-28 46-8 38 8C28-2 14-8 2-8Z',C.steel[flip?1:0]),flat('M42-48C48-28 46-8 38 8L30 0C36-14 36-32 32-48Z',C.steel[2]),flat('M2-34C10-44 18-48 26-49L24-40C16-38 8-32 2-26Z',C.steel[flip?2:1])],{flip})),fill(poly([[0,-62],[9,-42],[-9,-42]],1.5),C.gold,{rim:[3,4]}),fill(box(-10,-42,20,38,4),C.gold,{rim:[3,4]}),gem(0,-22,7,C.red)]));}
equip('shield_1','shield, plain','shield',fill(disc(48,48,42),C.wood,{rim:[5,8],kids:[line('M28 4V92M48 4V92M68 4V92',C.wood[0],3,{ink:0})]}),fill(disc(48,48,15),C.iron),[45,135,225,315].map(a=>flat(disc(...polar(48,48,33,a),4),C.iron[2])));
equip('shield_2','shield, fine','shield',fill(disc(48,48,43),C.brass),fill(disc(48,48,32),C.leather,{ink:3,rim:[0,7],kids:[flat('M48 48V10H86V48ZM48 48V86H10V48Z',C.wood[1]),line('M48 10V86M10 48H86',INK,4,{ink:0})]}),[45,135,225,315].map(a=>flat(disc(...polar(48,48,20,a),3.6),C.brass[2])),fill(disc(48,48,13),C.brass),flat(disc(47,47,5),C.brass[2]));
equip('shield_3','shield, splendid','shield',fill('M48 3C58 12 72 14 90 10C88 24 90 34 88 48C84 70 66 84 48 94C30 84 12 70 8 48C6 34 8 24 6 10C24 14 38 12 48 3Z',C.gold,{rim:[5,8]}),fill('M48 16C58 22 68 24 78 22V46C76 62 62 74 48 81C34 74 20 62 18 46V22C28 24 38 22 48 16Z',C.blue,{ink:3.4,rim:[0,8]}),lantern(48,50,1.08));
equip('helmet_1','helmet, plain','helmet',fill('M14 56C12 28 28 10 48 10C68 10 84 28 82 56L78 78L66 82V60H30V82L18 78Z',C.iron,{rim:[5,8]}),fill(poly([[12,50],[84,50],[84,61],[12,61]]),C.leather,{ink:3,rim:[3,4]}),fill(poly([[42,12],[54,12],[54,78],[48,84],[42,78]]),C.iron,{ink:3,rim:[3,4]}));
equip('helmet_2','helmet, fine','helmet',fill('M12 54C10 26 26 10 48 10C70 10 84 26 84 50L92 60C92 66 84 66 78 64L40 62L34 88C22 88 14 80 12 54Z',C.leather,{rim:[5,8]}),fill('M12 52C34 46 62 46 84 50L92 60C92 66 84 66 78 64C56 58 34 58 13 62Z',C.brass,{ink:3,rim:[3,4]}),line('M44 12C38 24 37 36 38 46',C.leather[0],3,{ink:0}),fill(disc(66,36,17),C.brass),fill(disc(66,36,9.5),['#e08a1e','#fac148','#fff0bd'],{ink:3,rim:[3,3]}),flat(disc(63,33,4),'#ffffff'));
equip('helmet_3','helmet, splendid','helmet',fill('M42 16C24 16 14 4 0 8C8 15 8 22 2 32C12 30 15 36 12 48C24 38 36 36 48 28Z',C.gold),fill('M20 52C18 26 34 12 54 12C76 12 90 28 90 50L86 86H34C26 78 21 66 20 52Z',C.steel,{rim:[5,8]}),fill(poly([[40,42],[94,30],[96,58],[86,64],[44,64]],3),C.steel,{ink:3.4}),line('M56 50L86 44M58 57L84 54',INK,4.5,{ink:0}),fill(poly([[34,64],[92,62],[90,72],[35,74]],1.5),C.gold,{ink:3,rim:[3,3]}),fill(disc(42,52,8),C.gold,{ink:3,rim:[3,4]}));
{const body='M34 14C40 22 56 22 62 14L72 18L74 60L78 86H18L22 60L24 18Z',belt=(t,y=58,h=11)=>fill(box(18,y,60,h,2),t,{ink:3,rim:[3,3]}),sleeves=t=>[fill('M26 18L6 36L16 52L28 44Z',t,{rim:[4,5]}),fill('M70 18L90 36L80 52L68 44Z',t,{rim:[0,6]})],
 shoulders=(t,trim,s=1)=>[false,true].map(flip=>put([fill('M-20 16C-24-4-10-16 8-14L16 0L10 14C0 10-10 10-20 16Z',t),line('M-19 14C-10 8 0 8 9 12',trim[1],4,{ink:0})],{x:flip?74:22,y:28,s,flip}));
equip('clothes_1','clothes, plain','clothes',sleeves(C.parchment),fill(body,C.leather,{rim:[5,8]}),flat('M40 19C44 21 52 21 56 19L50 44H46Z',C.parchment[1]),line('M42 28L53 34M54 28L43 34M44 38L52 42',C.wood[0],3,{ink:0}),belt(C.wood),fill(box(41,55,14,17,2),C.iron,{ink:3,rim:[3,3]}));
equip('clothes_2','clothes, fine','clothes',sleeves(C.teal),fill(body,C.leather,{rim:[5,8]}),fill(poly([[30,15],[48,34],[66,15],[60,12],[48,22],[36,12]],1.5),C.teal,{ink:3,rim:[3,3]}),line('M48 36V58',C.leather[0],3.5,{ink:0}),belt(C.wood),fill(disc(48,64,9),C.brass,{ink:3,rim:[3,4]}),[28,48,68].map(x=>fill(`M${x-10} 71H${x+10}V84C${x+6} 92 ${x-6} 92 ${x-10} 84Z`,C.leather,{ink:3,rim:[3,4]})),shoulders(C.brass,C.gold));
equip('clothes_3','clothes, splendid','clothes',fill('M32 12C40 20 56 20 64 12L76 18L74 58L84 90H12L22 58L20 18Z',C.steel,{rim:[5,8]}),fill(poly([[26,18],[70,18],[68,58],[73,84],[48,98],[23,84],[28,58]]),C.blue,{ink:3.4,kids:[flat(poly([[20,74],[48,90],[76,74],[76,100],[20,100]],0),C.gold[1])]}),lantern(48,58,1),shoulders(C.steel,C.gold,.98),fill('M30 12C38 26 58 26 66 12L61 6C55 14 41 14 35 6Z',C.gold,{ink:3,rim:[3,3]}));}
{const pair=(...boot)=>[put(boot,{x:60,y:40,s:.92}),put(boot,{x:36,y:54})],sole=t=>fill(box(-27,27,66,8,2),t,{ink:3,rim:[0,3]});
equip('shoes_1','shoes, plain','shoes',pair(fill('M-20-14H8V4C20 6 32 10 34 22V32H-24V4Z',C.leather),sole(C.wood),fill('M-22-32H9V-8C0-4-14-4-22-8Z',C.parchment,{ink:3.4,rim:[3,6]}),line('M-20-22L7-16M-20-14L7-8',C.parchment[0],3,{ink:0})));
equip('shoes_2','shoes, fine','shoes',pair(fill('M-24-38H12V2C22 4 34 8 36 20V32H-26V2Z',C.leather),sole(C.wood),fill(box(-28,-46,44,15,4),C.brass,{ink:3.4,rim:[3,5]}),fill(box(-27,-8,42,10,2),C.wood,{ink:3,rim:[3,3]}),fill(box(-4,-11,13,16,2),C.brass,{ink:3,rim:[3,3]})));
equip('shoes_3','shoes, splendid','shoes',pair(fill('M-24-30H14V0C24 2 38 10 42 26L34 34H-26V0Z',C.steel),line('M20 6L14 28',C.steel[0],3.5,{ink:0}),fill(poly([[-28,-48],[-5,-56],[18,-48],[16,-24],[-5,-12],[-26,-24]]),C.blue,{ink:3.4}),fill(poly([[-28,-48],[-5,-56],[18,-48],[17,-38],[-5,-46],[-27,-38]],1),C.gold,{ink:3,rim:[3,3]}),sole(C.gold)));}
{const band=(t,R,w,y)=>[line(disc(48,y,R),t[1],w),line(`M${polar(48,y,R,20).join(' ')}A${R} ${R} 0 0 1 ${polar(48,y,R,110).join(' ')}`,t[0],w*.5,{ink:0}),line(`M${polar(48,y,R+w*.18,175).join(' ')}A${R} ${R} 0 0 1 ${polar(48,y,R+w*.18,235).join(' ')}`,t[2],w*.34,{ink:0})];
equip('ring_1','ring, plain','ring',band(C.copper,32,13,50),fill(poly([[36,10],[60,10],[62,27],[34,27]]),C.copper),flat(poly([[48,13],[54,18.5],[48,24],[42,18.5]],.5),C.copper[0]));
equip('ring_2','ring, fine','ring',band(C.steel,28,11,60),fill(poly([[28,34],[68,34],[60,46],[36,46]]),C.steel,{rim:[3,4]}),fill(disc(48,25,18),C.ice,{rim:[4,8]}),flat('M36 24C36 17 41 13 47 13C43 17 41 20 41 26Z','#fff'));
equip('ring_3','ring, splendid','ring',band(C.gold,27,13,64),[24,72].map(x=>fill(disc(x,40,8.5),C.ice,{rim:[3,4]})),fill('M26 24L34 44H62L70 24L60 32L48 24L36 32Z',C.gold,{rim:[3,4]}),fill(poly([[30,16],[39,4],[57,4],[66,16],[48,40]]),C.red[1]),
 [['#ffd0c6',[30,16],[39,4],[48,4],[42,16]],['#f07a66',[57,4],[66,16],[54,16],[48,4]],['#f07a66',[30,16],[42,16],[48,40]],[C.red[0],[54,16],[66,16],[48,40]]].map(([c,...p])=>flat(poly(p,1),c)));}
equip('necklace_1','necklace, plain','necklace',line('M14 10C14 38 30 54 48 58C66 54 82 38 82 10',C.leather[1],6),fill(disc(48,68,19),C.copper),flat(poly([[48,57],[55,68],[48,79],[41,68]],1),C.copper[0]));
equip('necklace_2','necklace, fine','necklace',Array.from({length:13},(_,i)=>{const t=i/12,u=1-t;return fill(disc(12*(u*u*u+3*u*u*t)+84*(3*u*t*t+t*t*t),10*(u*u*u+t*t*t)+66*3*u*t,5.4),C.steel,{ink:3.4,rim:[2,2.5]});}),fill(poly([[48,46],[66,62],[48,92],[30,62]]),C.steel),fill(poly([[48,54],[58,63],[48,82],[38,63]],1.5),C.heal,{ink:3}));
equip('necklace_3','necklace, splendid','necklace',fill('M6 8C6 44 26 62 48 64C70 62 90 44 90 8L74 8C74 34 62 46 48 47C34 46 22 34 22 8Z',C.gold),[[17,32],[30,49],[66,49],[79,32]].map(([x,y])=>fill(disc(x,y,5.4),C.red,{ink:2.6,rim:[2,3]})),fill(star(48,66,28,18,8,-90,1),C.gold),fill(disc(48,66,13.5),C.ice,{ink:3}),flat(disc(43.5,61,3.6),'#fff'));
// ---- 4 burning: blackened steel, embers in its seams; 5 starlit: silver and crystal. After the hero's third and fourth suit
{const seam=(d,w=5)=>[line(d,C.ember[0],w+3,{ink:0}),line(d,C.ember[1],w,{ink:0}),line(d,C.ember[2],w*.4,{ink:0})],
 coal=(x,y,r)=>gem(x,y,r,C.ember),ice=(x,y,r)=>gem(x,y,r,C.crystal),
 glint=(x,y,r,ink=3)=>[fill(star(x,y,r,r*.42,4,-90,.6),C.crystal[1],{ink}),flat(poly([[x,y-r],[x,y],[x-r,y],[x-r*.3,y-r*.3]],.4),'#fff')],
 pommel=(y,t)=>fill(disc(0,y,7.5),t,{rim:[2.5,3]}),
 facets=(list)=>list.map(([c,...p])=>flat(poly(p,.5),c));

equip('sword_4','weapon, sword, burning','sword',slant([
 fill('M10 0C12-14 15-22 23-33C16-35 14-40 14-48C14-58 18-64 25-70C18-71 14-78 4-94C-2-82-8-76-21-72C-15-65-14-58-14-50C-14-44-17-41-23-37C-14-32-11-18-10 0Z',C.coal,{rim:[4,5]}),seam('M0-2C-4-20 4-32 0-46C-3-58 3-66 2-78',5.5),
 fill(box(-5.5,2,11,20),C.red,{rim:[3,0]}),pommel(28,C.coal),fill('M0-9C10-9 18-12 27-22C28-6 20 6 8 8H-8C-20 6-28-6-27-22C-18-12-10-9 0-9Z',C.coal,{rim:[3,4]}),coal(0,-2,7)]));
equip('sword_5','weapon, sword, starlit','sword',slant([
 fill(poly([[0,-92],[17,-32],[8,0],[-8,0],[-17,-32]],1),C.crystal[1]),facets([['#fff',[0,-92],[0,-32],[-17,-32]],[C.crystal[2],[-17,-32],[0,-32],[0,0],[-8,0]],[C.crystal[0],[17,-32],[0,-32],[0,0],[8,0]]]),
 fill(box(-5.5,2,11,20),C.night,{rim:[3,0]}),ice(0,28,8),fill('M0-9C10-9 18-12 28-24C29-6 21 6 8 8H-8C-21 6-29-6-28-24C-18-12-10-9 0-9Z',C.silver,{rim:[3,4]}),ice(0,-2,7)]));

{const held=p=>put(p,{r:42}),shaft=t=>fill(box(-6,0,12,58,2),t,{rim:[3,4]});
equip('hammer_4','weapon, hammer, burning','hammer',held([shaft(C.red),pommel(60,C.coal),
 fill(poly([[-42,-18],[-33,-27],[-24,-21],[24,-21],[33,-27],[42,-18],[42,14],[33,23],[24,17],[-24,17],[-33,23],[-42,14]]),C.coal,{kids:[-42,42].map(x=>[line(`M${x}-30V26`,C.ember[0],22,{ink:0}),line(`M${x}-30V26`,C.ember[1],14,{ink:0}),line(`M${x}-30V26`,C.ember[2],6,{ink:0})])}),
 fill(box(-15,-13,30,22),C.ember[1],{ink:3,kids:[flat('M-12 9L-6-4L0 9ZM2 9L9-3L14 9Z',C.ember[2]),line('M-5-14V10M5-14V10',INK,3.4,{ink:0})]})]));
equip('hammer_5','weapon, hammer, starlit','hammer',held([shaft(C.night),ice(0,60,8),
 [-1,1].map(k=>{const p=(...q)=>q.map(([x,y])=>[x*k,y]),end=C.crystal[k<0?2:1];return[fill(poly(p([12,-20],[31,-28],[44,-16],[44,12],[31,24],[12,16]),1),C.crystal[1]),facets([['#fff',...p([12,-20],[31,-28],[30,-11],[12,-11])],[end,...p([31,-28],[44,-16],[44,12],[30,8],[30,-11])],[C.crystal[0],...p([12,8],[30,8],[44,12],[31,24],[12,16])]])];}),
 fill(box(-16,-24,32,44),C.silver,{rim:[4,5]}),glint(0,-2,15)]));}
{const held=p=>put(p,{r:36}),shaft=t=>fill(box(-5,-40,10,88,2),t,{rim:[3,4]});
equip('axe_4','weapon, axe, burning','axe',held([shaft(C.red),pommel(48,C.coal),
 fill('M0-38C16-40 28-48 36-58C52-36 52-6 36 16C30 2 18-8 0-8Z',C.coal,{rim:[4,0],kids:[[C.ember[0],22],[C.ember[1],14],[C.ember[2],6]].map(([c,w])=>line('M36-58C52-36 52-6 36 16',c,w,{ink:0}))}),
 fill('M0-38C-12-39-22-44-30-51C-26-38-28-30-36-20C-24-18-12-14 0-8Z',C.coal,{rim:[3,4]}),coal(0,-23,10)]));
equip('axe_5','weapon, axe, starlit','axe',held([shaft(C.night),ice(0,48,8),
 fill('M0-38C14-40 22-48 28-60C50-36 50-8 28 16C22 0 14-7 0-8Z',C.crystal[1],{kids:[flat('M0-40C14-42 22-50 28-62L20-23H0Z',C.crystal[2]),flat('M0-6C14-5 22 2 28 18L20-23H0Z',C.crystal[0]),line('M28-60C50-36 50-8 28 16','#fff',13,{ink:0})]}),
 fill('M0-38C-12-39-22-46-31-55C-27-44-29-35-38-24C-30-18-28-8-31 4C-20-6-12-8 0-8Z',C.silver,{rim:[3,4]}),glint(0,-23,17)]));}

equip('shield_4','shield, burning','shield',fill('M48 13C62 13 74 11 88 3C90 20 91 34 87 50C82 70 66 84 48 95C30 84 14 70 9 50C5 34 6 20 8 3C22 11 34 13 48 13Z',C.coal,{rim:[5,7]}),fill('M48 25C58 25 67 24 77 20C78 32 78 40 75 49C70 63 60 73 48 81C36 73 26 63 21 49C18 40 18 32 19 20C29 24 38 25 48 25Z',C.red,{ink:3.4,rim:[0,7]}),put(flame(C.ember),{x:48,y:49,s:.62},0));
equip('shield_5','shield, starlit','shield',fill(poly(Array.from({length:16},(_,i)=>polar(48,48,i%2?34:i%4?42:47,i*22.5)),1),C.silver,{rim:[4,6]}),fill(disc(48,48,28),C.crystal,{ink:3.4,rim:[0,6],kids:[flat(star(48,48,40,13,4,-45,0),C.crystal[0])]}),fill(star(48,48,25,9,4,-90,.6),'#fff',{ink:3}));

equip('helmet_4','helmet, burning','helmet',fill('M80 24C72 6 56-6 30-20C34-10 28-6 18-9C12-11 4-16-2-22C0-8-4 0-16 4C-20 6-24 6-28 6C-18 16-16 24-18 36C-19 44-22 50-28 56C-14 54-6 58 2 64Z',C.ember[0]),flat('M70 22C60 8 50 0 42-4C42 2 34 4 26 2C18 1 12-2 8-6C9 6 4 12-6 16C-9 17-11 18-13 18C-8 26-8 34-10 42C-11 46-12 48-14 50C-8 50-2 54 2 60Z',C.ember[1]),
 fill('M0 66C-6 34 12 10 44 10C72 10 88 28 88 52L82 66L70 98H28C12 92 3 82 0 66Z',C.coal,{rim:[5,8]}),fill('M40 52H84L80 74L71 100H54C58 92 50 82 40 76Z','#2a1218',{ink:3}),seam('M16 66C17 78 24 86 36 90',5),seam('M10 38C20 24 34 19 48 20C58 20 66 24 72 30',5),
 fill('M58 72C52 58 38 56 24 66C12 58 5 48 0 36C20 44 36 42 52 41L58 32L64 41C76 41 88 36 100 24C99 42 94 54 86 62C76 56 64 60 58 72Z',C.red,{ink:3.4,rim:[3,5]}),coal(58,48,7));
equip('helmet_5','helmet, starlit','helmet',fill('M72 26C74 10 82-4 98-20C101-10 100 0 96 7L107 4C107 14 104 22 98 28L107 28C104 40 96 48 86 52Z',C.silver,{rim:[3,5]}),
 fill('M0 66C-4 34 14 10 46 10C74 10 90 28 90 52L84 66L72 98H28C12 92 3 82 0 66Z',C.silver,{rim:[5,8]}),fill('M40 52H86L82 74L73 100H54C58 92 50 82 40 76Z',C.night[0],{ink:3}),fill('M54 10C63 18 67 30 67 44H52C52 30 47 18 38 10Z',C.crystal,{ink:3,rim:[3,3]}),
 fill('M22 66C40 48 72 42 96 50L93 63C72 56 50 58 32 74Z',C.crystal,{ink:3.4,rim:[3,3]}),glint(62,50,18),
 fill('M36 62C34 38 18 2-10-20C-13-9-11 1-6 9L-21 4C-20 16-13 26-4 31L-18 32C-12 48 6 62 26 68Z',C.silver,{rim:[4,6]}),line('M-6 9C4 18 12 28 18 40M-4 31C4 36 10 42 14 50',C.silver[0],3.4,{ink:0}),fill(disc(29,62,8),C.crystal,{ink:3,rim:[3,3]}));

{const shoulders=(d,t,...trim)=>[false,true].map(flip=>put([fill(d,t),trim],{x:flip?74:22,y:28,flip}));
equip('clothes_4','clothes, burning','clothes',fill('M24 56H72L82 88L66 84L48 98L30 84L14 88Z',C.red,{rim:[4,7]}),fill('M32 12C40 20 56 20 64 12L76 18L75 54L48 70L21 54L20 18Z',C.coal,{rim:[5,8]}),seam('M26 26C36 30 42 34 48 42C54 34 60 30 70 26M48 42V64',4.5),coal(48,42,10),
 shoulders('M-22 18C-24 4-24-8-18-25C-12-18-4-16 8-15L16 0L10 14C0 10-10 12-22 18Z',C.coal,seam('M-18 12C-10 7 0 6 9 9',4)),fill('M30 12C38 26 58 26 66 12L61 6C55 14 41 14 35 6Z',C.red,{ink:3,rim:[3,3]}));
equip('clothes_5','clothes, starlit','clothes',fill('M26 54H70L84 86L66 82L48 99L30 82L12 86Z',C.crystal,{rim:[4,7]}),fill('M32 12C40 20 56 20 64 12L76 18L74 64H22L20 18Z',C.silver,{rim:[5,8]}),fill(box(19,59,58,10,2),C.night,{ink:3,rim:[3,3]}),
 shoulders('M-20 16C-24-4-10-18 8-16L16 0L10 14C0 10-10 10-20 16Z',C.silver,line('M-18 12C-10 7 0 7 9 11',C.crystal[1],4.5,{ink:0})),glint(48,43,17),fill('M30 12C38 26 58 26 66 12L61 6C55 14 41 14 35 6Z',C.night,{ink:3,rim:[3,3]}));}

{const pair=(...boot)=>[put(boot,{x:60,y:40,s:.92}),put(boot,{x:36,y:54})],boot=t=>fill('M-24-30H14V0C24 2 38 12 46 28L42 34H-26V0Z',t);
equip('shoes_4','shoes, burning','shoes',pair(boot(C.coal),line('M20 6L14 28',C.coal[0],3.5,{ink:0}),seam('M-24 30H40',4),fill(poly([[-5,-60],[18,-44],[14,-24],[-5,-6],[-24,-24],[-28,-44]]),C.red,{ink:3.4}),coal(-5,-34,8)));
equip('shoes_5','shoes, starlit','shoes',pair(boot(C.silver),line('M20 6L14 28',C.silver[0],3.5,{ink:0}),line('M-22 30H38',C.crystal[1],5,{ink:0}),fill(poly([[-28,-50],[-5,-58],[18,-50],[16,-26],[-5,-8],[-26,-26]]),C.silver,{ink:3.4}),ice(-5,-33,11)));}

{const band=(t,R,w,y)=>[line(disc(48,y,R),t[1],w),line(`M${polar(48,y,R,20).join(' ')}A${R} ${R} 0 0 1 ${polar(48,y,R,110).join(' ')}`,t[0],w*.5,{ink:0}),line(`M${polar(48,y,R+w*.18,175).join(' ')}A${R} ${R} 0 0 1 ${polar(48,y,R+w*.18,235).join(' ')}`,t[2],w*.34,{ink:0})];
equip('ring_4','ring, burning','ring',band(C.coal,27,13,66),seam(`M${polar(48,66,27,35).join(' ')}A27 27 0 0 1 ${polar(48,66,27,145).join(' ')}`,4),put(flame(C.ember),{x:48,y:16,s:.62}),fill('M22 20L33 46H63L74 20L60 33L48 27L36 33Z',C.coal,{rim:[3,4]}));
equip('ring_5','ring, starlit','ring',band(C.silver,27,12,66),[false,true].map(flip=>put(fill('M-6 12C-18 14-30 8-38-6C-32-4-28-5-26-7C-32-12-35-18-36-26C-24-20-12-14-4-2Z',C.silver,{ink:3.4,rim:[3,4]}),{x:48,y:36,flip})),fill(star(48,24,27,12,4,-90,1),C.crystal[1]),facets([['#fff',[48,-3],[48,24],[39.5,15.5]],['#fff',[21,24],[48,24],[39.5,15.5]],[C.crystal[0],[48,51],[48,24],[56.5,32.5]],[C.crystal[0],[75,24],[48,24],[56.5,32.5]]]));}

equip('necklace_4','necklace, burning','necklace',fill('M6 8C6 44 26 62 48 64C70 62 90 44 90 8L75 8C75 34 62 46 48 47C34 46 21 34 21 8Z',C.coal),seam('M14 12C14 38 30 53 48 55C66 53 82 38 82 12',4),fill(poly([[48,42],[72,62],[66,86],[48,98],[30,86],[24,62]]),C.coal,{rim:[3,5]}),put(flame(C.ember),{x:48,y:69,s:.48},.75));
equip('necklace_5','necklace, starlit','necklace',Array.from({length:13},(_,i)=>{const t=i/12,u=1-t,x=8*(u*u*u+3*u*u*t)+88*(3*u*t*t+t*t*t),y=8*(u*u*u+t*t*t)+68*3*u*t;return i%3?fill(disc(x,y,5),C.silver,{ink:3,rim:[2,2.5]}):gem(x,y,6.4,C.crystal);}),fill(star(48,66,30,19,8,-90,1),C.silver,{rim:[3,5]}),glint(48,66,21));
}

// ======== writing ========

const home=path.dirname(fileURLToPath(import.meta.url));
const write=(file,id,{parts})=>{
 fs.mkdirSync(path.dirname(path.join(home,file)),{recursive:true});
 fs.writeFileSync(path.join(home,file),svg(id,parts));
};
for(const [name,icon] of icons)write(`${name}.svg`,path.basename(name),icon);
// Header and prices show the same pictures, and need them before the first screen.
for(const [name,resource] of Object.entries({coin:'jinbi',gem:'zuanshi',stamina:'tili'}))
 write(`../../resources/ui/icons/${name}.svg`,name,icons.get(`res/icon_${resource}`));
